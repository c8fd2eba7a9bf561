import { z } from 'zod';
import { apiGet, apiPost } from '../../services/api';

export interface SocialLink {
  id: string;
  /** Exactly as typed. */
  url: string;
  platform: string;
  displayOrder: number;
}

/** What the cloud keeps of a user, apart from the account itself. */
interface ProfileRecord {
  displayName: string;
  firstName: string;
  lastName: string;
  email: string;
  country: string;
  city: string;
  bio: string;
  djTypes: string[];
  socialLinks: SocialLink[];
  avatarUrl?: string;
}

export type ProfileFields = Omit<ProfileRecord, 'email' | 'avatarUrl'>;

export const EMPTY_PROFILE: ProfileFields = {
  displayName: '',
  firstName: '',
  lastName: '',
  country: '',
  city: '',
  bio: '',
  djTypes: [],
  socialLinks: [],
};

export const profileValidationSchema = z.object({
  displayName: z.string().min(1, 'Display name is required').max(100, 'Display name must be less than 100 characters'),
  firstName: z.string().min(1, 'First name is required').max(50, 'First name must be less than 50 characters'),
  lastName: z.string().min(1, 'Last name is required').max(50, 'Last name must be less than 50 characters'),
  country: z.string().max(100, 'Country must be less than 100 characters'),
  city: z.string().max(100, 'City must be less than 100 characters'),
  bio: z.string().max(250, 'Bio must be less than 250 characters'),
  djTypes: z.array(z.string()).max(5, 'Maximum 5 DJ types allowed'),
  socialLinks: z.array(z.custom<SocialLink>()),
});

/** The user's record, or none when the cloud has none yet. */
export async function fetchProfile(): Promise<Partial<ProfileRecord> | undefined> {
  const response = await apiGet('/users/profile');
  if (response.status === 404) return undefined;
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  // What the cloud has no value for counts as missing.
  const { djTypes, djType, ...record } = JSON.parse(await response.text(), (_key, value) => value ?? undefined);
  return { ...record, djTypes: [djTypes ?? djType ?? []].flat() };
}

/** Changes the given fields of the record and no others. */
export async function saveProfile(fields: Partial<ProfileRecord>): Promise<void> {
  const response = await apiPost('/users/profile', fields);
  if (!response.ok) throw new Error('Failed to update profile');
}
