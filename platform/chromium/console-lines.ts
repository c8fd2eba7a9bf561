/*
 * Turns console calls and errors that the page reports through the DevTools protocol into plain
 * lines and messages. The exported functions all put values into words through one helper, which
 * prefers the value itself to a preview or description.
 */
import type { Protocol } from 'puppeteer-core';
import type { ConsoleLine } from '../desktop-shell';

const LEVELS: Partial<Record<Protocol.Runtime.ConsoleAPICalledEvent['type'], ConsoleLine['level']>> = {
  error: 'error',
  assert: 'error',
  warning: 'warn',
  debug: 'debug',
};

export function toConsoleLine({ type, args, stackTrace }: Protocol.Runtime.ConsoleAPICalledEvent): ConsoleLine {
  const source = stackTrace?.callFrames[0];
  return {
    level: LEVELS[type] ?? 'info',
    text: args.map(describe).join(' '),
    source: source?.url,
    line: source && source.lineNumber + 1,
  };
}

/** An error that nothing in the page caught. */
export function toErrorLine({ exceptionDetails }: Protocol.Runtime.ExceptionThrownEvent): ConsoleLine {
  const { text, exception, url, lineNumber } = exceptionDetails;
  const description = exception ? describe(exception) : '';
  return { level: 'error', text: `${text} ${description}`.trim(), source: url, line: lineNumber + 1 };
}

/** The message of an error that a script raised in the page, without its class and stack. */
export function messageOf({ text, exception }: Protocol.Runtime.ExceptionDetails): string {
  if (!exception) return text;
  // Cuts off the stack: "TypeError: no track" followed by its calls becomes "no track". A thrown
  // string keeps such a prefix.
  const [message = text] = describe(exception).split(/\n {4}at /);
  return exception.subtype === 'error' ? message.replace(/^\w*Error: /, '') : message;
}

function describe({ value, unserializableValue, description, preview, type }: Protocol.Runtime.RemoteObject): string {
  if (typeof value === 'string') return value;
  if (value !== undefined) return JSON.stringify(value);
  // Errors skip the preview, since their description holds message and stack.
  if (preview && !preview.description?.includes('Error')) {
    const fields = preview.properties.map(({ name, value: field }) =>
      preview.subtype === 'array' ? field : `${name}: ${field}`,
    );
    return preview.subtype === 'array' ? `[${fields.join(', ')}]` : `{${fields.join(', ')}}`;
  }
  return unserializableValue ?? description ?? type;
}
