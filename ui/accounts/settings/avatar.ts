import { accounts } from '../accounts';
import { useAuthStore } from '../auth-store';
import { saveProfile } from './profile-record';

const MAX_SIDE = 400;

/** Makes the picture small enough to travel and to be shown everywhere. */
async function compressAvatarImage(photo: File): Promise<File> {
  const picture = await createImageBitmap(photo);
  const scale = Math.min(1, MAX_SIDE / Math.max(picture.width, picture.height));
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  const canvas = new OffscreenCanvas(scaled(picture.width), scaled(picture.height));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Failed to compress image');
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const blob = await canvas.convertToBlob({ type: 'image/webp', quality: 0.8 });
  return new File([blob], `${photo.name.replace(/\.[^.]*$/, '')}.webp`, { type: blob.type });
}

/** Gives the signed-in user a new picture and yields its address. When the profile does not take it, the old one stays. */
export async function uploadAvatar(photo: File): Promise<string> {
  const service = await accounts;
  const earlier = service.current?.photoUrl ?? null;
  const avatar = await service.storePhoto(await compressAvatarImage(photo));
  try {
    await service.updateProfile({ photoUrl: avatar });
    await saveProfile({ avatarUrl: avatar });
  } catch (error) {
    await service.updateProfile({ photoUrl: earlier });
    await service.deletePhoto(avatar);
    throw error;
  }
  useAuthStore.getState().updateProfile({ avatar, image: avatar });
  return avatar;
}
