/*
 * Looks at the window's page and runs scripts in it. Parameters are checked first; the work in the
 * page then goes through `run`, which gives its failures the code of the command at hand.
 */
import { messageOf } from '../../common/failures';
import { withTimeLimit } from '../time-limit';
import { type Command, CommandError, invalidParams, toLimit } from './command';
import { describeElement } from './describe-element';

const TIMED_OUT = 'Evaluation timed out (renderer may still be executing)';

export const pageCommands: Record<string, Command> = {
  async screenshot(_params, { window }) {
    const { png, width, height } = await run('SCREENSHOT_ERROR', () => window.capturePage());
    return { base64: Buffer.from(png).toString('base64'), width, height, format: 'png' };
  },

  async domSnapshot({ selector = 'body', max_depth: depth }, { window }) {
    if (typeof selector !== 'string') throw invalidParams('selector must be a string when provided');
    // The function goes into the script as its own source text and is called there. As JSON the
    // selector becomes a quoted literal, so quotes inside it do not end the string.
    const tree = await run('DOM_ERROR', () =>
      window.runScript(`(${describeElement})(${JSON.stringify(selector)}, ${toLimit(depth, 10, 50)})`),
    );
    if (!tree) throw new CommandError('SELECTOR_NOT_FOUND', `Selector not found: ${selector}`);
    return tree;
  },

  async evaluate({ code, timeout_ms: timeout }, { window }) {
    if (typeof code !== 'string' || !code) throw invalidParams('code parameter is required and must be a string');
    const limit = toLimit(timeout, 5000, 30_000);
    // The limit ends the waiting, not the script, which may go on in the page.
    const value = await run('EVAL_ERROR', () => withTimeLimit(window.runScript(code), limit, TIMED_OUT));
    return toJsonValue(value);
  },
};

async function run<Answer>(code: string, work: () => Promise<Answer>): Promise<Answer> {
  try {
    // Without the await a rejection would leave before the catch could give it the code.
    return await work();
  } catch (error) {
    throw new CommandError(code, messageOf(error));
  }
}

/** The value as JSON can carry it, else in plain words. */
function toJsonValue(value: unknown): unknown {
  // Undefined has no JSON text, so parsing it throws and the answer is the word "undefined".
  // Circular records and big integers end in the catch too.
  try {
    return JSON.parse(JSON.stringify(value));
  } catch {
    return String(value);
  }
}
