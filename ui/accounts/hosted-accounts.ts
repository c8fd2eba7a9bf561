/*
 * Carries out the account operations through Firebase and hands out plain Account records instead
 * of the library's own user objects. The signed-in user is held by the Firebase client, not here,
 * and the getters read it anew each time. Changes of password or email first prove the current
 * password, then act. Photos go to a storage folder named after the user's id, and deletion is
 * limited to that same folder.
 */
import { FirebaseError } from 'firebase/app';
import {
  browserLocalPersistence,
  browserSessionPersistence,
  createUserWithEmailAndPassword,
  EmailAuthProvider,
  GoogleAuthProvider,
  getAuth,
  linkWithPopup,
  onAuthStateChanged,
  reauthenticateWithCredential,
  sendEmailVerification,
  sendPasswordResetEmail,
  setPersistence,
  signInWithEmailAndPassword,
  signInWithPopup,
  signOut,
  type User,
  unlink,
  updateEmail,
  updatePassword,
  updateProfile,
  verifyBeforeUpdateEmail,
} from 'firebase/auth';
import { deleteObject, getDownloadURL, getStorage, ref, uploadBytesResumable } from 'firebase/storage';
import type { Account, ProfileChange } from '../../common/accounts';
import { hostedApp } from '../services/hosted-app';
import type { AccountService, EmailChangeState } from './account-service';
import { errorCode } from './auth-errors';

/** The accounts of the hosted service, through its own client. */
export class HostedAccounts implements AccountService {
  readonly #auth = getAuth(hostedApp);

  /**
   * Builds a new record on each read, so a record obtained earlier does not follow later changes.
   * Without a user the null is passed through.
   */
  get current(): Account | null {
    return this.#auth.currentUser && describe(this.#auth.currentUser);
  }

  /**
   * Firebase reports the state found at the start as well as later sign-ins and sign-outs. The
   * function that would end the subscription is not kept, so a listener stays for good.
   */
  onChange(listener: (account: Account | null) => void): void {
    onAuthStateChanged(this.#auth, (user) => listener(user && describe(user)));
  }

  async idToken(): Promise<string | null> {
    // Firebase renews a token that has expired before it answers, so callers should ask for each
    // use and not keep the result.
    return this.#auth.currentUser?.getIdToken() ?? null;
  }

  async hasAccounts(): Promise<boolean> {
    return true;
  }

  async signUp(email: string, password: string): Promise<Account> {
    return describe((await createUserWithEmailAndPassword(this.#auth, email, password)).user);
  }

  async signIn(email: string, password: string, remember: boolean): Promise<Account> {
    // Must be finished before the sign-in, which is stored according to the persistence in force.
    // Local persistence outlives the closing of the browser; session persistence ends with the
    // tab.
    await setPersistence(this.#auth, remember ? browserLocalPersistence : browserSessionPersistence);
    return describe((await signInWithEmailAndPassword(this.#auth, email, password)).user);
  }

  async signInWithGoogle(): Promise<Account> {
    const google = new GoogleAuthProvider();
    google.addScope('profile');
    google.addScope('email');
    return describe((await signInWithPopup(this.#auth, google)).user);
  }

  signOut(): Promise<void> {
    return signOut(this.#auth);
  }

  async reload(): Promise<Account | null> {
    // Refreshes the user object in place, so current must be read after it, not before. Signed
    // out, this does nothing and the answer is null.
    await this.#auth.currentUser?.reload();
    return this.current;
  }

  async updateProfile({ displayName, photoUrl }: ProfileChange): Promise<void> {
    await updateProfile(this.#user, { displayName, photoURL: photoUrl });
  }

  async linkGoogle(): Promise<Account> {
    return describe((await linkWithPopup(this.#user, new GoogleAuthProvider())).user);
  }

  async unlink(provider: string): Promise<Account> {
    // The bare name is the imported Firebase function, not this method.
    return describe(await unlink(this.#user, provider));
  }

  sendPasswordReset(email: string): Promise<void> {
    return sendPasswordResetEmail(this.#auth, email);
  }

  sendVerification(): Promise<void> {
    return sendEmailVerification(this.#user);
  }

  async changePassword(password: string, newPassword: string): Promise<void> {
    // Has to come first: if the password is refused, the error ends the method and nothing has
    // been changed.
    await this.#confirm(password);
    await updatePassword(this.#user, newPassword);
  }

  async changeEmail(password: string, newEmail: string): Promise<EmailChangeState> {
    await this.#confirm(password);
    try {
      // The direct way. When it succeeds the new address is already in force, still unverified,
      // and the verification mail is sent below.
      await updateEmail(this.#user, newEmail);
    } catch (error) {
      // A service that hides which addresses have an account lets only a verified one take effect.
      if (errorCode(error) !== 'auth/operation-not-allowed') throw error;
      // Here the address stays the old one until the user opens the link in the mail. The returned
      // state lets the caller tell this case from the other.
      await verifyBeforeUpdateEmail(this.#user, newEmail);
      return 'waiting-for-link';
    }
    await this.sendVerification();
    return 'to-be-verified';
  }

  async storePhoto(photo: File, onProgress?: (percent: number) => void): Promise<string> {
    // The time before the name keeps two uploads of the same file apart, as in
    // "avatars/u7/1000-me.png" and "avatars/u7/2000-me.png".
    const object = ref(getStorage(hostedApp), `${this.#photoFolder}${Date.now()}-${photo.name}`);
    const upload = uploadBytesResumable(object, photo);
    // Reports whole percents: 512 of 2048 bytes gives 25.
    upload.on('state_changed', ({ bytesTransferred, totalBytes }) =>
      onProgress?.(Math.round((bytesTransferred * 100) / totalBytes)),
    );
    // The upload task can be awaited like a promise and rejects if the transfer fails. The
    // download address can be asked for only once the object is there.
    await upload;
    return getDownloadURL(object);
  }

  async deletePhoto(url: string): Promise<void> {
    // A reference made from a download address knows the object's path, which the check below
    // compares with the user's folder.
    const object = ref(getStorage(hostedApp), url);
    if (!object.fullPath.startsWith(this.#photoFolder)) {
      throw new Error('Unauthorized: Cannot delete avatar that does not belong to user');
    }
    await deleteObject(object);
  }

  get #user(): User {
    // Gives the methods that need a user one clear error in place of a failure on null.
    if (!this.#auth.currentUser) throw new Error('No authenticated user');
    return this.#auth.currentUser;
  }

  get #photoFolder(): string {
    // The closing slash matters to the prefix check: without it the folder of "u1" would also
    // match that of "u12".
    return `avatars/${this.#user.uid}/`;
  }

  /** The service allows a change of credentials only shortly after the user has shown the password. */
  async #confirm(password: string): Promise<void> {
    const credential = EmailAuthProvider.credential(this.#user.email ?? '', password);
    await reauthenticateWithCredential(this.#user, credential).catch((error) => {
      // The newer code for the same refusal, which leaves open whether the address exists.
      if (errorCode(error) !== 'auth/invalid-credential') throw error;
      // Callers get one code for a wrong password, whichever of the two the service sent. The
      // original message is kept.
      throw new FirebaseError('auth/wrong-password', error.message);
    });
  }
}

function describe(user: User): Account {
  return {
    uid: user.uid,
    email: user.email,
    displayName: user.displayName,
    photoUrl: user.photoURL,
    phoneNumber: user.phoneNumber,
    emailVerified: user.emailVerified,
    providers: user.providerData.map(({ providerId }) => providerId),
    createdAt: user.metadata.creationTime,
    lastLoginAt: user.metadata.lastSignInTime,
  };
}
