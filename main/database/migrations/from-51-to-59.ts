import { createdAt, id, type Migration, says, updatedAt } from './migration';

/** Playlist matches and record pools; and a library from which many tracks can be deleted at once. */
export const migrations51To59: Migration[] = [
  {
    name: 'AddPlaylistTrackAssociations0000000000051',
    steps: [
      `CREATE TABLE playlist_track_associations (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        playlistTrackId TEXT NOT NULL,
        localTrackId INTEGER NOT NULL,
        isSelected BOOLEAN NOT NULL DEFAULT 1,
        createdAt DATETIME NOT NULL DEFAULT (datetime('now')),
        updatedAt DATETIME NOT NULL DEFAULT (datetime('now')),
        UNIQUE (playlistTrackId, localTrackId)
      );
      CREATE INDEX IDX_pta_playlistTrackId ON playlist_track_associations (playlistTrackId)`,
    ],
  },
  {
    name: 'CreateDjPoolSettingsTables0000000000052',
    steps: [
      `CREATE TABLE IF NOT EXISTS dj_pool_subscriptions (
        slug text PRIMARY KEY NOT NULL,
        isEnabled boolean NOT NULL DEFAULT 1,
        lastLoginAt datetime,
        addedAt datetime NOT NULL DEFAULT (datetime('now'))
      )`,
      says('Created dj_pool_subscriptions table'),
      `CREATE TABLE IF NOT EXISTS dj_pool_routing_rules (
        ${id},
        ruleOrder integer NOT NULL,
        condition text NOT NULL,
        destinationPath text NOT NULL,
        isEnabled boolean NOT NULL DEFAULT 1
      )`,
      says('Created dj_pool_routing_rules table'),
      'CREATE INDEX IF NOT EXISTS IDX_dj_pool_routing_rules_order ON dj_pool_routing_rules (ruleOrder)',
      says('Created index IDX_dj_pool_routing_rules_order'),
    ],
  },
  {
    name: 'AddHasRecordedRecipeToDjPoolSubscriptions0000000000053',
    steps: [
      'ALTER TABLE dj_pool_subscriptions ADD COLUMN hasRecordedRecipe boolean NOT NULL DEFAULT 0',
      says('Added hasRecordedRecipe column to dj_pool_subscriptions table'),
    ],
  },
  {
    name: 'CreateCustomDjPools0000000000054',
    steps: [
      `CREATE TABLE IF NOT EXISTS custom_dj_pools (
        ${id},
        slug text NOT NULL,
        displayName text NOT NULL,
        homepageUrl text NOT NULL,
        ${createdAt}
      )`,
      says('Created custom_dj_pools table'),
      'CREATE UNIQUE INDEX IF NOT EXISTS IDX_custom_dj_pools_slug ON custom_dj_pools (slug)',
      says('Created unique index IDX_custom_dj_pools_slug'),
    ],
  },
  {
    name: 'CreateDjPoolCredentials0000000000055',
    steps: [
      `CREATE TABLE IF NOT EXISTS dj_pool_credentials (
        ${id},
        slug text NOT NULL,
        encryptedUsername text NOT NULL,
        encryptedPassword text NOT NULL,
        loginUrl text,
        ${createdAt},
        ${updatedAt}
      )`,
      says('Created dj_pool_credentials table'),
      'CREATE UNIQUE INDEX IF NOT EXISTS IDX_dj_pool_credentials_slug ON dj_pool_credentials (slug)',
      says('Created unique index IDX_dj_pool_credentials_slug'),
    ],
  },
  {
    name: 'CreateDjPoolWishlistSearch0000000000056',
    steps: [
      `CREATE TABLE IF NOT EXISTS dj_pool_wishlist_search (
        wishlistItemId integer PRIMARY KEY NOT NULL,
        status text NOT NULL DEFAULT ('active'),
        attemptCount integer NOT NULL DEFAULT (0),
        nextDueAt datetime NOT NULL,
        lastAttemptAt datetime,
        foundAt datetime,
        foundPoolSlug text,
        lastOutcome text,
        lastError text,
        ${createdAt},
        ${updatedAt}
      )`,
      says('Created dj_pool_wishlist_search table'),
      `CREATE INDEX IF NOT EXISTS IDX_dj_pool_wishlist_search_status_due
        ON dj_pool_wishlist_search (status, nextDueAt)`,
      says('Created index IDX_dj_pool_wishlist_search_status_due'),
    ],
  },
  {
    name: 'AddSourceRouteToWishlist0000000000057',
    steps: ['ALTER TABLE wishlist_items ADD COLUMN sourceRoute text'],
  },
  {
    name: 'AddLastVerifiedAtToDjPoolSubscription0000000000058',
    steps: ['ALTER TABLE dj_pool_subscriptions ADD COLUMN lastVerifiedAt datetime'],
  },
  {
    // Deleting a track looks for it in each of these columns: without an index, by reading the whole table. The same
    // holds for a folder and its tracks. The text index of earlier versions lacks entries of tracks that today's rule
    // gives one.
    name: 'OptimizeTrackDeletion0000000000059',
    steps: [
      `CREATE INDEX IDX_duplicate_groups_track1Id ON duplicate_groups (track1Id);
      CREATE INDEX IDX_duplicate_groups_track2Id ON duplicate_groups (track2Id);
      CREATE INDEX IDX_duplicate_actions_keptTrackId ON duplicate_actions (keptTrackId);
      CREATE INDEX IDX_duplicate_actions_deletedTrackId ON duplicate_actions (deletedTrackId);
      CREATE INDEX IDX_duplicate_hidden_track1Id ON duplicate_hidden (track1Id);
      CREATE INDEX IDX_duplicate_hidden_track2Id ON duplicate_hidden (track2Id);
      CREATE INDEX IDX_tracks_folderId ON tracks (folderId, isDeleted, scannedAt)`,
    ],
    outdates: 'textIndex',
  },
];
