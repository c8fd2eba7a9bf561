interface ReleaseNotes {
  version: string;
  summary: string;
}

/** What each version brought, the newest first. */
export const changelog: ReleaseNotes[] = [];
