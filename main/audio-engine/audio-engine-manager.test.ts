/*
 * Drives the engine's queue against a test shell whose hidden pages record what they are sent and
 * answer only when a test tells them to. Each song's name doubles as its job id, and answers are
 * gathered by that name. Expectations mostly poll, because jobs reach the page asynchronously.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { AudioAnalysisResult } from '../../common/audio';
import { installTestShell, type TestShell } from '../../platform/testing';
import { validateAudioFilePath } from './analysable-path';
import { AudioEngineManager } from './audio-engine-manager';

let folder: string;
let shell: TestShell;
let engine: AudioEngineManager;
let answers: Map<string, AudioAnalysisResult>;
/** In minutes, by the names of the songs. */
const LENGTHS: Record<string, number> = { mix: 60, marathon: 120 };

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-engine-'));
  shell = installTestShell();
  // Cuts the folder and `.mp3` off the path: `mix` gives 3600 seconds, which runs alone, and an
  // unlisted name gives 240, which shares the page.
  engine = new AudioEngineManager((path) => (LENGTHS[path.slice(folder.length + 1, -4)] ?? 4) * 60);
  answers = new Map();
});
afterEach(() => {
  engine.destroy();
  rmSync(folder, { recursive: true });
});

/** Its name is its job's id too. */
function submit(name: string, priority?: 'high'): void {
  const filePath = join(folder, `${name}.mp3`);
  writeFileSync(filePath, '');
  const request = { jobId: name, filePath, analysisTypes: [], options: {}, priority };
  void engine.submitJob(request).then((answer) => answers.set(name, answer));
}

/**
 * The newest page only, so `started` begins afresh once a page has been replaced.
 */
const page = () => shell.hiddenPages.at(-1);
/** By name: those that start together come in any order. */
const started = () =>
  page()
    ?.sent.flatMap(({ channel, payload }) =>
      channel === 'audio-engine:execute' ? (payload as { jobId: string }).jobId : [],
    )
    .sort();
const complete = (jobId: string) => page()?.say('audio-engine:job-complete', { jobId, success: true, results: {} });
const errorOf = (name: string) => {
  const answer = answers.get(name);
  return answer && !answer.success ? answer.error : undefined;
};

describe('jobs for the hidden page', () => {
  it('run three at a time, the newest song that is played first', async () => {
    for (const name of ['a', 'b', 'c', 'd']) submit(name);
    submit('e', 'high');
    submit('f', 'high');
    await expect.poll(started).toEqual(['a', 'b', 'c']);
    complete('b');
    // The first three took their places on submission. Each urgent song goes to the front, so the
    // queue is f, e, d when b ends.
    await expect.poll(started).toEqual(['a', 'b', 'c', 'f']);
    expect(engine.getStatus()).toMatchObject({ activeJobs: 3, queuedJobs: 2, completedJobs: 1 });
    expect(answers.get('b')).toEqual({ jobId: 'b', success: true, results: {} });
  });

  it('do not share the page with a long mix, which gives way at once when it is cancelled', async () => {
    submit('a');
    submit('mix');
    submit('b');
    // The mix needs an empty page, and b waits behind it although two places are free.
    await expect.poll(started).toEqual(['a']);
    complete('a');
    await expect.poll(started).toEqual(['a', 'mix']);
    // Kept now, since `page()` gives the new page once b has started.
    const first = page();
    expect(engine.cancelJob('mix')).toBe(true);
    // The first call already took the job out, so there is nothing left to cancel.
    expect(engine.cancelJob('mix')).toBe(false);
    await expect.poll(() => errorOf('mix')).toBe('Cancelled');
    await expect.poll(started).toEqual(['b']);
    expect(first?.isOpen).toBe(false);
  });

  it('keep their place after they were cancelled, until the page is done with them', async () => {
    for (const name of ['a', 'b', 'c', 'd']) submit(name);
    await expect.poll(started).toEqual(['a', 'b', 'c']);
    engine.cancelJob('a');
    await expect.poll(() => errorOf('a')).toBe('Cancelled');
    // No fourth song has been sent: the cancelled one still fills a place until the page reports
    // it complete.
    await expect.poll(() => page()?.sent.at(-1)).toEqual({ channel: 'audio-engine:cancel', payload: { jobId: 'a' } });
    complete('a');
    await expect.poll(started).toEqual(['a', 'b', 'c', 'd']);
  });

  it('fail at once when the page dies, and the next ones get a new page', async () => {
    for (const name of ['a', 'b', 'c', 'd']) submit(name);
    await expect.poll(started).toEqual(['a', 'b', 'c']);
    page()?.crash();
    await expect.poll(() => errorOf('c')).toBe('Audio engine has crashed');
    await expect.poll(started).toEqual(['d']);
    // The three running songs fail with their page, while d was still waiting and so goes to the
    // second one.
    expect(shell.hiddenPages).toHaveLength(2);
    engine.destroy();
    await expect.poll(() => errorOf('d')).toBe('Audio engine destroyed');
  });

  it('fail for a file that is gone or lasts too long', async () => {
    submit('gone');
    rmSync(join(folder, 'gone.mp3'));
    submit('marathon');
    await expect.poll(() => errorOf('gone')).toContain('ENOENT');
    // Refused for its length before it is queued, so its answer needs no polling by now.
    expect(errorOf('marathon')).toContain('120min exceeds 65min limit');
  });
});

// Dots within a name are fine, a step to the parent folder is not, and the extension may be in
// capitals. `/Etc/a.mp3` has a good extension, so it is refused for its place.
it.each([
  ['/Music/Wait...mp3', true],
  ['/binaural/Rain.FLAC', true],
  ['/Music/../etc/a.mp3', false],
  ['/Etc/a.mp3', false],
  ['/Music/cover.txt', false],
])('%s may be analysed: %s', (path, expected) => {
  expect(validateAudioFilePath(path)).toBe(expected);
});
