// Loaded into the application's main process. Tells how long its event loop stood still, and makes it fail when asked.
import { createServer } from 'node:http';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { isMainThread } from 'node:worker_threads';

if (isMainThread) {
  const interval = 1;
  const delays = monitorEventLoopDelay({ resolution: interval });
  delays.enable();
  const server = createServer((request, response) => {
    response.end(String(Math.max(0, delays.max / 1e6 - interval)));
    delays.reset();
    if (request.url === '/fail') {
      setImmediate(() => {
        throw new Error('The benchmark asked for this failure');
      });
    }
  });
  server.listen(0, '127.0.0.1', () => console.log(`[probe] ${server.address().port}`)).unref();
}
