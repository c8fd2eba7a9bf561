/*
 * Keeps a user name and password for each pool in a database row, encrypted before writing and
 * decrypted after reading. Both ways need the key from SystemKey, while looking for a row or
 * deleting one does not. Without a key, saving fails with a Refusal, but reading only logs and
 * gives undefined. The address of the login page is stored as it is.
 */
import { eq } from 'drizzle-orm';
import { Refusal } from '../../../common/refusal';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { type DjPoolCredential, djPoolCredentials } from '../../database/tables/dj-pools';
import { logger } from '../../logger';
import { seal, unseal } from './sealed-text';
import { SystemKey } from './system-key';

export interface PoolCredentials {
  username: string;
  password: string;
  /** The page on which the user signed in. */
  loginUrl: string | null;
}

/** One sign-in for each record pool. The library holds them sealed, under a key that the system keeps for its user. */
export class PoolCredentialStore {
  readonly #db: DataSource;
  readonly #key: SystemKey;

  constructor(db: DataSource = AppDataSource, key = new SystemKey()) {
    this.#db = db;
    this.#key = key;
  }

  /**
   * Really fetches the key, so the first call may make one and write it to the system's store. A
   * failure of any kind counts as unavailable.
   */
  async isEncryptionAvailable(): Promise<boolean> {
    return this.#key.get().then(
      () => true,
      () => false,
    );
  }

  async saveCredentials(slug: string, username: string, password: string, loginUrl: string | null = null) {
    // The key comes before everything else, so that nothing is written when it cannot be had.
    const key = await this.#key.get().catch((error) => {
      throw new Refusal('credentials-unsafe', {}, { cause: error });
    });
    // The purpose binds each sealed text to its pool and field: a password moved to another pool's
    // row no longer opens. getCredentials must pass the very same purposes, so changing them here
    // makes the saved rows unreadable.
    const values = {
      encryptedUsername: seal(username, key, `${slug} username`),
      encryptedPassword: seal(password, key, `${slug} password`),
      loginUrl,
    };
    const { slug: target } = djPoolCredentials;
    // A second save for a pool replaces all three values, so leaving out loginUrl clears the one
    // stored before.
    this.#db.orm
      .insert(djPoolCredentials)
      .values({ slug, ...values })
      .onConflictDoUpdate({ target, set: values })
      .run();
    logger.info(`[dj-pools] PoolCredentialStore: saved credentials for pool=${slug} (username + password redacted)`);
  }

  /** Finds nothing when they cannot be opened either: on another computer, or without the system's store. */
  async getCredentials(slug: string): Promise<PoolCredentials | undefined> {
    const row = this.#find(slug);
    if (!row) return undefined;
    // Asked separately, so that a missing store is logged as a warning and a failed decryption as
    // an error. SystemKey holds on to a key it has got, so the second request below reuses it.
    if (!(await this.isEncryptionAvailable())) {
      logger.warn(
        `[dj-pools] PoolCredentialStore: credentials exist for pool=${slug} but OS secure storage is unavailable to decrypt them`,
      );
      return undefined;
    }
    try {
      const key = await this.#key.get();
      // If either text fails to open, neither is returned.
      return {
        username: unseal(row.encryptedUsername, key, `${slug} username`),
        password: unseal(row.encryptedPassword, key, `${slug} password`),
        loginUrl: row.loginUrl,
      };
    } catch (error) {
      logger.error(
        `[dj-pools] PoolCredentialStore: decryption failed for pool=${slug} (keychain entry changed?):`,
        error,
      );
      return undefined;
    }
  }

  /**
   * True means only that a row exists; getCredentials may still be unable to open it.
   */
  hasCredentials(slug: string): boolean {
    return this.#find(slug) !== undefined;
  }

  deleteCredentials(slug: string): void {
    this.#db.orm.delete(djPoolCredentials).where(eq(djPoolCredentials.slug, slug)).run();
    logger.info(`[dj-pools] PoolCredentialStore: deleted credentials for pool=${slug}`);
  }

  #find(slug: string): DjPoolCredential | undefined {
    return this.#db.orm.select().from(djPoolCredentials).where(eq(djPoolCredentials.slug, slug)).get();
  }
}
