import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';

const CHANGES = ['link', 'rename', 'unlink', 'rm', 'copyFile', 'mkdir', 'utimes'] as const;

/**
 * Ends this process, as a power cut would, at one of the moments around its next changes of files: before the first
 * change, after it, before the second, and so on. A copy can also end half way. Yields a count of the moments passed.
 */
export function dieAtStep(step: number): () => number {
  let passed = 0;
  const pass = () => {
    passed += 1;
    if (passed === step) process.kill(process.pid, 'SIGKILL');
  };
  for (const name of CHANGES) {
    const change = fs.promises[name] as (...args: unknown[]) => Promise<unknown>;
    const stoppable = async (...args: unknown[]) => {
      pass();
      if (name === 'copyFile') {
        const [from, to] = args as [string, string];
        const content = fs.readFileSync(from);
        fs.writeFileSync(to, content.subarray(0, content.length / 2));
        pass();
      }
      const result = await change(...args);
      pass();
      return result;
    };
    Object.assign(fs.promises, { [name]: stoppable });
  }
  syncBuiltinESMExports();
  return () => passed;
}
