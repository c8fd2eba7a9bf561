import { VirtualDJBpmUtils, VirtualDJColorUtils } from './converters';
import { attributesOf, type XmlElement } from './xml';

const HIGHEST_SLOT = 1000;

const SHORTEST_REFERENCE = 13;

/**
 * A part of a text can be a reference into it, which keeps the whole text in memory. Short parts are copied anyway.
 * None for an empty one.
 */
export function textOfItsOwn(part: string | undefined): string | undefined {
  if (!part) return undefined;
  return part.length < SHORTEST_REFERENCE ? part : Buffer.from(part).toString();
}

/** The attributes of one element. What is not as it should be counts as missing. */
export class Attributes {
  readonly #values: ReadonlyMap<string, string>;

  constructor(element: XmlElement | undefined) {
    this.#values = element ? attributesOf(element) : new Map();
  }

  text(name: string): string | undefined {
    return textOfItsOwn(this.#values.get(name));
  }

  number(name: string, lowest = Number.NEGATIVE_INFINITY, highest = Number.POSITIVE_INFINITY): number | undefined {
    const text = this.#values.get(name)?.trim();
    const value = text ? Number(text) : Number.NaN;
    return value >= lowest && value <= highest && Number.isFinite(value) ? value : undefined;
  }

  integer(name: string, lowest?: number, highest?: number): number | undefined {
    const value = this.number(name, lowest, highest);
    return value === undefined ? undefined : Math.trunc(value);
  }

  date(name: string): Date | undefined {
    const seconds = this.integer(name, 1, 8.64e12);
    return seconds === undefined ? undefined : new Date(seconds * 1000);
  }

  bpm(): number | undefined {
    return VirtualDJBpmUtils.scanBpmToDisplayBpm(this.number('Bpm') ?? 0);
  }

  color(): string | undefined {
    const value = this.integer('Color', 0, 0xffffffff);
    return value === undefined ? undefined : VirtualDJColorUtils.decimalToHex(value);
  }

  /** Counted from 0. VirtualDJ counts from 1. */
  slot(name: string): number {
    return Math.min(Math.max(this.integer(name) ?? 1, 1), HIGHEST_SLOT) - 1;
  }
}
