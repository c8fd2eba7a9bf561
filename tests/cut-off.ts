import { expect } from 'vitest';
import { runWithConcurrency } from '../common/concurrency';
import { endOf, startChild } from './child';

/** Runs a test's program until it ends, by itself or cut off. Yields the last that it has sent. */
export async function lastWordOf(program: string, ...args: string[]): Promise<unknown> {
  let word: unknown;
  const child = startChild(program, ...args);
  child.on('message', (message) => {
    word = message;
  });
  await endOf(child);
  return word;
}

/**
 * Lets a program that dies at a step work in one home after the other, and cuts it off at another moment in each. It gets
 * the home, the arguments and the number of the step, and sends how many steps there were. Yields what it has left behind,
 * and how many times it has lived on.
 */
export async function cutOffAnywhere(program: string, makeHome: () => string, ...args: string[]) {
  const live = (home: string, step: number) => lastWordOf(program, home, ...args, String(step));
  const steps = Number(await live(makeHome(), 0));
  expect(steps).toBeGreaterThan(3);
  const homes = Array.from({ length: steps }, makeHome);
  const words = await runWithConcurrency([...homes.entries()], ([index, home]) => live(home, index + 1), 8);
  return { homes, survivals: words.filter((word) => word !== undefined).length };
}
