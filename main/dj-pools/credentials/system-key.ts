import { randomBytes } from 'node:crypto';
import type { AsyncEntry } from '@napi-rs/keyring';

/** Where a key is kept that only this user of this computer can read. */
export interface KeyKeeper {
  /** Fails where the system has no store for secrets. */
  read(): Promise<Uint8Array | undefined>;
  write(key: Uint8Array): Promise<void>;
}

/** The system's own store: the keychain, the credential manager, or the desktop's secret service. */
const systemKeyKeeper: KeyKeeper = {
  async read() {
    const entry = await openEntry();
    const secret = await entry.getSecret();
    return secret ? Uint8Array.from(secret) : undefined;
  },
  async write(key) {
    const entry = await openEntry();
    await entry.setSecret(key);
  },
};

async function openEntry(): Promise<AsyncEntry> {
  // A compiled part: where the system cannot load it, only sign-ins are not kept.
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // By itself it would fall back to a store that forgets everything when the computer is shut down.
  return new AsyncEntry('Harbenlow', 'record pools', { linux: { store: 'secret-service' } });
}

const KEY_BYTES = 32;

/** The key that seals what the library must not tell. It is made at its first use. */
export class SystemKey {
  #key: Promise<Uint8Array> | undefined;
  readonly #keeper: KeyKeeper;

  constructor(keeper: KeyKeeper = systemKeyKeeper) {
    this.#keeper = keeper;
  }

  /** Fails where the system has no store, or when the user does not unlock it. The next use asks again. */
  async get(): Promise<Uint8Array> {
    this.#key ??= this.#readOrMake();
    try {
      return await this.#key;
    } catch (error) {
      this.#key = undefined;
      throw error;
    }
  }

  async #readOrMake(): Promise<Uint8Array> {
    const known = await this.#keeper.read();
    if (known?.length === KEY_BYTES) return known;
    const key = randomBytes(KEY_BYTES);
    await this.#keeper.write(key);
    return key;
  }
}
