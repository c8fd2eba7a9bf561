/*
 * Checks how subscribing, unsubscribing and emitting work together, through the values that one
 * callback collects. Each test starts with new listeners and an empty list, so none depends on
 * what another left behind.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { EventListeners } from './event-listeners';

let listeners: EventListeners;
let heard: unknown[];
const hear = (value: unknown) => heard.push(value);

beforeEach(() => {
  listeners = new EventListeners();
  heard = [];
});

describe('a page that listens to events', () => {
  it('hears twice what it subscribed to twice, and takes back one subscription at a time', () => {
    listeners.on('scan', hear);
    listeners.on('scan', hear);
    listeners.emit('scan', ['a']);
    listeners.off('scan', hear);
    listeners.emit('scan', ['b']);
    // Changes nothing: the first `off` used up the one subscription remembered for this callback
    // and event, so 'c' is still heard.
    listeners.off('scan', hear);
    listeners.emit('scan', ['c']);
    expect(heard).toEqual(['a', 'a', 'b', 'c']);
    listeners.removeAll('scan');
    listeners.emit('scan', ['d']);
    expect(heard).toHaveLength(4);
  });

  it('keeps its subscriptions to other events', () => {
    listeners.on('scan', hear);
    listeners.on('sync', hear);
    listeners.off('scan', hear);
    listeners.removeAll('other');
    listeners.emit('scan', [1]);
    listeners.emit('sync', [2]);
    expect(heard).toEqual([2]);
  });

  it('hears a single event once, or never after taking it back', () => {
    listeners.once('scan', hear);
    listeners.emit('scan', [1]);
    listeners.emit('scan', [2]);
    // Finds nothing to take away, since the first event already ended the subscription.
    listeners.off('scan', hear);
    listeners.once('scan', hear);
    listeners.off('scan', hear);
    listeners.emit('scan', [3]);
    expect(heard).toEqual([1]);
  });

  it('may unsubscribe while it is being told', () => {
    const leave = () => listeners.off('scan', leave);
    listeners.on('scan', leave);
    listeners.on('scan', hear);
    // `off` puts a new list in place of the old one, so the round under way still reaches `hear`.
    listeners.emit('scan', [1]);
    expect(heard).toEqual([1]);
  });
});
