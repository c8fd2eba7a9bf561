import type { EditPart, TextToolEdit } from '../../../common/tags';

/** Puts lists together that come in parts. One that was never finished is dropped when the next begins. */
export class EditParts {
  #listId: string | undefined;
  #edits: TextToolEdit[] = [];

  /** Yields the whole list with its last part. */
  take(edits: TextToolEdit[], { listId, isLast }: EditPart): TextToolEdit[] | undefined {
    this.#edits = listId === this.#listId ? this.#edits.concat(edits) : edits;
    this.#listId = listId;
    if (!isLast) return undefined;
    const whole = this.#edits;
    this.#edits = [];
    return whole;
  }
}
