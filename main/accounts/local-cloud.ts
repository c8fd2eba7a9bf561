/*
 * Serves user profiles and takes in reports, all as files below one folder. Profile requests carry
 * a bearer token, which the local accounts turn into the uid that names the file; a request for
 * another path ends in a 503.
 */
import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { answering, bearerToken, HttpError, readRecord } from './http';
import { readJson, writeJson } from './json-file';
import { AccountError, type LocalAccounts } from './local-accounts';

const KEPT_REPORTS = 50;

/**
 * Answers the cloud's paths for a copy of the application without a cloud: it keeps the users' profiles and the
 * reports of crashes in a folder of this computer, and says of everything else that it needs the real one.
 */
export function localCloud(folder: string, accounts: LocalAccounts) {
  const profilePath = (uid: string) => join(folder, 'profiles', `${uid}.json`);

  // Only refusals by the accounts become a 401; other errors pass through unchanged, so that a
  // broken disk does not look like an expired sign-in.
  function signedInUser(token: string): string {
    try {
      return accounts.account(token).uid;
    } catch (error) {
      if (error instanceof AccountError) throw new HttpError(401, 'Unauthorized');
      throw error;
    }
  }

  async function keepReport(kind: string, report: string): Promise<void> {
    const reports = join(folder, kind);
    await mkdir(reports, { recursive: true, mode: 0o700 });
    // Colons are not allowed in Windows file names. `10:20:30.456Z` becomes `10-20-30-456Z`, which
    // still sorts by time.
    const time = new Date().toISOString().replace(/[:.]/g, '-');
    await writeFile(join(reports, `${time}-${randomUUID().slice(0, 8)}`), report, { mode: 0o600 });
    // Names start with the time, so the oldest come first: of 53 reports the first three go, of 50
    // or fewer none.
    const old = (await readdir(reports)).sort().slice(0, -KEPT_REPORTS);
    await Promise.all(old.map((name) => rm(join(reports, name), { force: true })));
  }

  return answering(async (request, path) => {
    switch (`${request.method} ${path}`) {
      case 'GET users/profile': {
        const profile = readJson(profilePath(signedInUser(bearerToken(request))));
        if (!profile) throw new HttpError(404, 'No profile yet');
        return Response.json(profile);
      }
      case 'POST users/profile': {
        // The user is settled before the body is read, so nothing is merged for a request without
        // a valid session.
        const file = profilePath(signedInUser(bearerToken(request)));
        const changes = await readRecord(request);
        // A shallow merge: fields that are sent replace the stored ones whole, the others stay.
        const profile = { ...readJson<object>(file), ...changes };
        writeJson(file, profile);
        return Response.json(profile);
      }
      case 'POST support/crash-reports':
      case 'POST support/diagnostics':
        await keepReport(path.split('/')[1] ?? '', await request.text());
        return Response.json(null, { status: 201 });
      default:
        throw new HttpError(503, 'Not available offline');
    }
  });
}
