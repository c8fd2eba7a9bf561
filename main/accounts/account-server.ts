/*
 * Sends each request by its path to the pictures or to a table of account requests, and turns the
 * outcome into a response. A refusal by the accounts becomes status 400 with its code and message
 * as JSON, while an `HttpError` goes on to `answering`, which writes it as plain text.
 */
import type { AccountRefusal, LocalAccountRequests } from '../../common/accounts';
import { answering, bearerToken, HttpError, readRecord } from './http';
import { AccountError, type LocalAccounts } from './local-accounts';
import type { PhotoStore } from './photo-store';

/**
 * Puts the token before the arguments of each request, and lets an answer come at once or later. A
 * request added to `LocalAccountRequests` does not compile until it has its answer here.
 */
type Answers = {
  [Name in keyof LocalAccountRequests]: (
    token: string,
    ...request: Parameters<LocalAccountRequests[Name]>
  ) => ReturnType<LocalAccountRequests[Name]> | Promise<ReturnType<LocalAccountRequests[Name]>>;
};

/** Answers the window's requests to `harbenlow://accounts/`: those of the table, and those for the users' pictures. */
export function accountServer(accounts: LocalAccounts, photos: PhotoStore) {
  const answers: Answers = {
    'has-accounts': () => accounts.hasAccounts(),
    'sign-up': (_token, credentials) => accounts.signUp(credentials),
    'sign-in': (_token, credentials) => accounts.signIn(credentials),
    'sign-out': (token) => accounts.signOut(token),
    account: (token) => accounts.account(token),
    'update-profile': (token, change) => accounts.updateProfile(token, change),
    'change-password': (token, change) => accounts.changePassword(token, change),
    'change-email': (token, change) => accounts.changeEmail(token, change),
  };

  async function answerPhotoRequest(request: Request, path: string): Promise<Response> {
    if (request.method === 'GET') {
      const photo = await photos.read(path);
      if (!photo) throw new HttpError(404, 'No such picture');
      return new Response(new Uint8Array(photo), {
        headers: { 'Content-Type': 'image/webp', 'X-Content-Type-Options': 'nosniff' },
      });
    }
    // Pictures are read without a token, since GET has returned by now. For the rest, an expired
    // session throws here, before the body is read.
    const { uid } = accounts.account(bearerToken(request));
    if (request.method === 'POST')
      return Response.json(await photos.add(uid, new Uint8Array(await request.arrayBuffer())));
    // A picture that `remove` does not delete for this user falls through to the 403, as does any
    // other method.
    if (request.method === 'DELETE' && (await photos.remove(uid, path))) return Response.json(null);
    throw new HttpError(403, 'Not this user’s picture');
  }

  async function answerAccountRequest(request: Request, path: string): Promise<Response> {
    // `hasOwn` keeps inherited names such as `toString` from passing as requests.
    if (request.method !== 'POST' || !Object.hasOwn(answers, path)) throw new HttpError(404, 'No such request');
    const answer = answers[path as keyof Answers] as (token: string, request: unknown) => unknown;
    return Response.json(await answer(bearerToken(request), await readRecord(request)));
  }

  return answering(async (request, path) => {
    try {
      // The `await` keeps a rejection inside this `try`; a bare return would carry an
      // `AccountError` past the catch.
      return await (path.startsWith('photos') ? answerPhotoRequest : answerAccountRequest)(request, path);
    } catch (error) {
      if (!(error instanceof AccountError)) throw error;
      const { code, message } = error;
      return Response.json({ code, message } satisfies AccountRefusal, { status: 400 });
    }
  });
}
