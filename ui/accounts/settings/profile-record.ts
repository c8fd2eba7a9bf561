import { z } from 'zod';
import { ruleText } from '../../locales/use-message';
import { askCloud, sendToCloud } from '../../services/api';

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
  avatarUrl: string;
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
  displayName: z
    .string()
    .min(1, ruleText('Display name is required'))
    .max(100, ruleText('Display name must be less than 100 characters')),
  firstName: z
    .string()
    .min(1, ruleText('First name is required'))
    .max(50, ruleText('First name must be less than 50 characters')),
  lastName: z
    .string()
    .min(1, ruleText('Last name is required'))
    .max(50, ruleText('Last name must be less than 50 characters')),
  country: z.string().max(100, ruleText('Country must be less than 100 characters')),
  city: z.string().max(100, ruleText('City must be less than 100 characters')),
  bio: z.string().max(250, ruleText('Bio must be less than 250 characters')),
  djTypes: z.array(z.string()).max(5, ruleText('Maximum 5 DJ types allowed')),
  socialLinks: z.array(z.custom<SocialLink>()),
});

/** What the cloud has no value for is empty. */
const text = z.string().catch('');
/** Older records hold a single kind of DJ, under either name. */
const djTypes = z.union([z.array(z.string()), z.string()]).nullish();

const storedRecord = z
  .object({
    displayName: text,
    firstName: text,
    lastName: text,
    email: text,
    country: text,
    city: text,
    bio: text,
    avatarUrl: text,
    socialLinks: z.array(z.custom<SocialLink>()).catch([]),
    djTypes,
    djType: djTypes,
  })
  .transform(({ djType, ...record }) => ({ ...record, djTypes: [record.djTypes ?? djType ?? []].flat() }));

/** The user's record, or none when the cloud has none yet. */
export function fetchProfile(): Promise<ProfileRecord | undefined> {
  return askCloud(storedRecord, ['users', 'profile'], { on: { 404: () => undefined } });
}

/** Changes the given fields of the record and no others. */
export async function saveProfile(fields: Partial<ProfileRecord>): Promise<void> {
  await sendToCloud(['users', 'profile'], { method: 'POST', body: fields, failure: () => 'Failed to update profile' });
}
