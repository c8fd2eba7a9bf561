import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';

/** 32 MB and a tenth of a second for each guess. Kept with every hash, so that old ones stay valid when it rises. */
const COST = { N: 2 ** 15, r: 8, p: 3 };
const KEY_LENGTH = 32;

export interface PasswordHash {
  salt: string;
  hash: string;
  cost: typeof COST;
}

export async function hashPassword(password: string): Promise<PasswordHash> {
  const salt = randomBytes(16).toString('base64');
  return { salt, hash: (await derive(password, salt, COST)).toString('base64'), cost: COST };
}

/** The hash of no password. */
const NONE: PasswordHash = { salt: '', hash: Buffer.alloc(KEY_LENGTH).toString('base64'), cost: COST };

/** Takes as long when there is no hash, so that its time does not tell which addresses have an account. */
export async function passwordMatches(password: string, { salt, hash, cost } = NONE): Promise<boolean> {
  return timingSafeEqual(await derive(password, salt, cost), Buffer.from(hash, 'base64'));
}

function derive(password: string, salt: string, { N, r, p }: typeof COST): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const options = { N, r, p, maxmem: 256 * N * r };
    scrypt(password.normalize('NFKC'), Buffer.from(salt, 'base64'), KEY_LENGTH, options, (error, key) =>
      error ? reject(error) : resolve(key),
    );
  });
}
