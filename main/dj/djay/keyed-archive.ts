import { UID } from 'bplist-parser';
import { type Fields, isFields } from './fields';

export function isKeyedArchive(value: unknown): value is Fields {
  return isFields(value) && ['$archiver', '$objects', '$top'].every((name) => name in value);
}

/**
 * The object that Apple's archiver stored, with its lists and records as plain ones. An archive holds all objects in one
 * list, in which they refer to each other by their place; they may do so in circles.
 */
export function unarchive({ $objects, $top }: Fields): unknown {
  const objects = Array.isArray($objects) ? $objects : [];
  const plain = new Map<unknown, unknown>();

  function read(value: unknown): unknown {
    const object = value instanceof UID ? objects[value.UID] : value;
    if (object === '$null') return null;
    if (plain.has(object)) return plain.get(object);
    const elements = isFields(object) ? object['NS.objects'] : object;
    if (Array.isArray(elements)) {
      const list: unknown[] = [];
      plain.set(object, list);
      for (const element of elements) list.push(read(element));
      return list;
    }
    if (!isFields(object)) return object;
    const record: Fields = {};
    plain.set(object, record);
    // The other fields are the archiver's own.
    const names = Object.keys(object).filter((name) => !name.startsWith('$'));
    for (const name of names) record[name] = read(object[name]);
    return record;
  }

  return isFields($top) ? read($top.root) : undefined;
}
