import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface Certificate {
  key: string;
  cert: string;
  /** The file that makes others trust it. */
  file: string;
}

/** A certificate of our own for these hosts. It is good for this run only. */
export function makeCertificate(hosts: string[]): Certificate {
  const folder = mkdtempSync(join(tmpdir(), 'pool-site-'));
  const [key, file] = [join(folder, 'key.pem'), join(folder, 'certificate.pem')];
  const names = hosts.map((host) => `DNS:${host}`).join(',');
  const kind = ['-x509', '-newkey', 'rsa:2048', '-nodes', '-days', '30', '-subj', '/CN=Pool site'];
  execFileSync('openssl', ['req', ...kind, '-addext', `subjectAltName=${names}`, '-keyout', key, '-out', file], {
    stdio: 'pipe',
  });
  return { key: readFileSync(key, 'utf8'), cert: readFileSync(file, 'utf8'), file };
}
