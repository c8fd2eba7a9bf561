/**
 * Turns what happens on the screens into event tuples: a name and, for many events, a record of
 * parameters. Nothing is sent or stored here, so whoever calls one of these functions has to pass
 * the returned tuple on. Many optional values go through `given`, which drops the ones without
 * content, while others get a default in the signature or a fallback in the body. The `satisfies`
 * check holds every entry to the tuple shape and still keeps the argument types of each function
 * for its callers.
 */
type EventValue = string | number | boolean;
/**
 * The second place may be missing altogether, as in `['player_play']`. Values may be undefined in
 * the type because `given` returns its record under that same wide type, although it has filtered
 * them out.
 */
type UsageEvent = [name: string, parameters?: Record<string, EventValue | undefined>];
/**
 * With a single member, the context menu events accept no other context; a further tool has to be
 * added here before its screen can log them.
 */
type LibraryTool = 'my_music';

/** Every usage event: the method that screens call, the event's name and its parameters. */
export const USAGE_EVENTS = {
  // Pages and sessions
  logPageView: (page_name: string, page_path: string, page_title?: string) => [
    'page_view',
    { page_name, page_path, ...given({ page_title }) },
  ],
  // Events without details return a tuple of one, not an empty record in the second place.
  logChangelogPageView: () => ['changelog_page_view'],
  // The union limits `source` at compile time only; the value is passed on as it comes.
  logDiscoverPageView: (version: string, source: 'sidebar' | 'first-load') => [
    'discover_page_view',
    { version, source },
  ],
  logFeatureTileClick: (feature_id: string, is_new: boolean) => ['discover_tile_click', { feature_id, is_new }],
  logFeatureDetailView: (feature_id: string) => ['discover_feature_detail_view', { feature_id }],
  logFeatureDetailCtaClick: (feature_id: string, route: string) => [
    'discover_feature_cta_click',
    { feature_id, route },
  ],

  // Account, onboarding and errors
  logAuthEvent: (kind: 'login' | 'signup' | 'logout' | 'password_reset', method?: 'email' | 'google') =>
    method ? [`auth_${kind}`, { method }] : [`auth_${kind}`],
  // Callers that name only the step report it as completed, so any other outcome has to be given
  // explicitly.
  logOnboardingStep: (step: string, status = 'completed') => ['onboarding_step', { step, status }],
  // The message is cut to its first 100 characters, so a text of 250 loses its last 150. Without a
  // message an empty `error_message` is still sent, whereas a missing `component_name` is left
  // out.
  logError: (error_context: string, message = '', component_name?: string) => [
    'app_error',
    { error_context, error_message: message.slice(0, 100), ...given({ component_name }) },
  ],

  // Navigation, header and settings
  logNavItemClick: (item_id = 'unknown', item_url = '') => ['nav_item_click', { item_id, item_url }],
  logNavGroupToggle: (group_id: string, is_expanded: boolean) => ['nav_group_toggle', { group_id, is_expanded }],
  // The flag is the state that the caller passes, not a request to flip it: pass the state after
  // the toggle if the event is to tell what came of it.
  logSidebarToggle: (is_open: boolean) => ['sidebar_toggle', { is_open }],
  logFullscreenToggle: (is_fullscreen: boolean) => ['fullscreen_toggle', { is_fullscreen }],
  logProfileMenuOpen: () => ['profile_menu_open'],
  logProfileMenuItemClick: (item: string) => ['profile_menu_click', { item }],
  logProfileLogoutClick: () => ['profile_logout_click'],
  // `||` and not `??`, so that an empty slug becomes 'none' just like null and undefined.
  logDjAppSelectorChange: (slug?: string | null) => ['dj_app_select', { selected_app: slug || 'none' }],
  // The value keeps its type, so a switch is logged as true or false and a number as a number, not
  // as text.
  logSettingsChanged: (setting_name: string, setting_value: EventValue) => [
    'settings_changed',
    { setting_name, setting_value },
  ],
  // Takes the length of the query and not its text, so callers have to measure it themselves: a
  // search for "house" passes 5.
  logSearch: (context: string, query_length: number) => ['search_performed', { context, query_length }],
  logFilterApplied: (filter_type: string, filter_value: string, context: string) => [
    'filter_applied',
    { filter_type, filter_value, context },
  ],

  // Dashboard
  logDashboardMetricClick: (metric_name: string) => ['dashboard_metric_click', { metric_name }],
  logDashboardCamelotKeyClick: (key: string) => ['dashboard_camelot_key_click', { key }],
  logDashboardFileFormatClick: (format: string) => ['dashboard_file_format_click', { format }],
  logDashboardGenreExpand: (genre: string) => ['dashboard_genre_expand', { genre }],
  logDashboardTimeRangeChange: (time_range: string) => ['dashboard_time_range_change', { time_range }],

  // Library folders
  logFolderDialogOpened: () => ['folder_dialog_opened'],
  // An abandoned dialog can leave out the count and is then logged with 0 folders, so the
  // parameter is present for both results.
  logFolderDialogResult: (result: 'completed' | 'abandoned', folders_added = 0) => [
    'folder_dialog_result',
    { result, folders_added },
  ],
  // Only the last part of the path goes into the event. Splitting at both kinds of slash handles
  // Windows and other paths alike: `C:\Music\House` and `/home/Music/House` both give `House`. A
  // path that ends in a slash has an empty last part and is logged as 'folder'.
  logFolderAdd: (path: string) => ['library_folder_add', { folder_name: path.split(/[/\\]/).at(-1) || 'folder' }],
  // Unlike the event for adding, this one carries the id and no name, so the two cannot be matched
  // by their parameters.
  logFolderDelete: (folder_id: number) => ['library_folder_delete', { folder_id }],
  logFolderRescan: (folder_count: number) => ['library_folder_rescan', { folder_count }],

  // Tracks, deletion and restore
  logTrackDelete: (deletion_source: string) => ['library_track_delete', { deletion_source }],
  logTrackRestore: () => ['library_track_restore'],
  logContextMenuOpen: (context: LibraryTool) => ['context_menu_open', { context }],
  logContextMenuOpenExplorer: (context: LibraryTool) => ['context_menu_open_explorer', { context }],
  logContextMenuRescanTags: (context: LibraryTool) => ['context_menu_rescan_tags', { context }],
  logContextMenuTagSuggestions: (context: LibraryTool) => ['context_menu_tag_suggestions', { context }],
  logContextMenuDeleteFile: (context: LibraryTool) => ['context_menu_delete_file', { context }],
  logConfirmDeleteOpened: () => ['confirm_delete_opened'],
  logConfirmDeleteCancelled: () => ['confirm_delete_cancelled'],
  logConfirmDeleteConfirmed: () => ['confirm_delete_confirmed'],
  logSoftDeleteDialogOpened: () => ['soft_delete_dialog_opened'],
  logSoftDeleteCancelled: () => ['soft_delete_cancelled'],
  logSoftDeleteConfirmed: () => ['soft_delete_confirmed'],
  logPermanentDeleteDialogOpened: () => ['permanent_delete_dialog_opened'],
  logPermanentDeleteConfirmed: () => ['permanent_delete_confirmed'],
  logPermanentDeleteCancelled: () => ['permanent_delete_cancelled'],
  logRestoreConfirmOpened: () => ['restore_confirm_opened'],
  logRestoreConfirmCancelled: () => ['restore_confirm_cancelled'],
  logRestoreConfirmed: () => ['restore_confirmed'],
  logConflictDialogOpened: () => ['conflict_dialog_opened'],
  logConflictCancelled: () => ['conflict_cancelled'],
  logConflictDismissed: () => ['conflict_dismissed'],
  logConflictConfirmed: () => ['conflict_confirmed'],
  logTrackPreviewOpened: () => ['track_preview_opened'],
  logCratePickerOpened: () => ['crate_picker_opened'],
  logCratePickerConfirmed: () => ['crate_picker_confirmed'],

  // Duplicates, genres and tag suggestions
  logDuplicatesScanStart: () => ['duplicates_scan_start'],
  // Both counts fall back to 0, so an event without arguments looks the same as a scan that found
  // nothing.
  logDuplicatesScanComplete: (groups_found = 0, tracks_scanned = 0) => [
    'duplicates_scan_complete',
    { groups_found, tracks_scanned },
  ],
  // These four spellings go into the event unchanged; renaming one splits its figures from those
  // already collected.
  logDuplicatesResolved: (resolution: 'keep_track_1' | 'keep_track_2' | 'keep_both' | 'hidden') => [
    'duplicates_resolved',
    { resolution },
  ],
  logComparisonDialogOpened: () => ['comparison_dialog_opened'],
  logComparisonConfirmed: () => ['comparison_confirmed'],
  logViewHiddenOpened: () => ['view_hidden_opened'],
  logViewHiddenClosed: () => ['view_hidden_closed'],
  logGenresAnalyzeStart: () => ['genres_analyze_start'],
  logGenresFixApplied: (genre_name: string, tracks_updated: number) => [
    'genres_fix_applied',
    { genre_name, tracks_updated },
  ],
  // A missing count is left out instead of being logged as 0, since `given` drops undefined. A
  // count of 0 is a real answer and stays in.
  logGenreConsolidate: (genre_name: string, count?: number) => [
    'genre_consolidate',
    { genre_name, ...given({ count }) },
  ],
  logGenreRemove: (genre_name: string) => ['genre_remove', { genre_name }],
  logGenreReplace: (genre_name: string) => ['genre_replace', { genre_name }],
  logGenreSplit: (genre_name: string, count?: number) => ['genre_split', { genre_name, ...given({ count }) }],
  // Without a count the second place is an empty record, not missing, so the tuple has two places
  // either way.
  logGenreRemoveAll: (count?: number) => ['genre_remove_all', given({ count })],
  logGenreSplitAll: (count?: number) => ['genre_split_all', given({ count })],
  logBulkApplyOpened: () => ['bulk_apply_opened'],
  logBulkApplyConfirmed: () => ['bulk_apply_confirmed'],
  logBulkApplyClosed: () => ['bulk_apply_closed'],
  logBulkApplyCancelled: () => ['bulk_apply_cancelled'],

  // Playlists, import and export
  logPlaylistImport: (source: string, track_count: number) => ['playlist_import', { source, track_count }],
  logPlaylistView: (playlist_id: string, track_count: number, source: string) => [
    'playlist_view',
    { playlist_id, track_count, source },
  ],
  // An empty name is logged as 'Unknown'. The format has a default, so exports in any other format
  // have to name it.
  logPlaylistExport: (name: string, track_count: number, format = 'm3u') => [
    'playlist_export',
    { playlist_name: name || 'Unknown', track_count, format },
  ],
  logPlaylistFavoriteToggle: (playlist_id: string, is_favorite: boolean) => [
    'playlist_favorite_toggle',
    { playlist_id, is_favorite },
  ],
  logTrackLinkClick: (category: string, link_name: string) => ['track_link_click', { category, link_name }],
  logImportUrlPaste: (source: 'spotify' | 'apple' | 'tidal') => ['import_url_paste', { source }],
  // The count is optional in all four match events: `given` keeps a 0 and leaves the parameter out
  // when the caller passes nothing.
  logTrackMatchAccept: (match_count?: number) => ['track_match_accept', given({ match_count })],
  logTrackMatchReject: (match_count?: number) => ['track_match_reject', given({ match_count })],
  logTrackMatchSelectAll: (match_count?: number) => ['track_match_select_all', given({ match_count })],
  logTrackMatchDeselectAll: (match_count?: number) => ['track_match_deselect_all', given({ match_count })],
  logModifiedPlaylistCancelled: () => ['modified_playlist_cancelled'],
  logModifiedPlaylistConfirmed: () => ['modified_playlist_confirmed'],
  logExportDialogOpened: () => ['export_dialog_opened'],
  logExportDialogCancelled: () => ['export_dialog_cancelled'],

  // Data table and record pools
  logReorderWarningOpened: () => ['reorder_warning_opened'],
  logReorderWarningConfirmed: () => ['reorder_warning_confirmed'],
  logReorderWarningCancelled: () => ['reorder_warning_cancelled'],
  logDjPoolRemoveOpened: () => ['dj_pool_remove_opened'],
  logDjPoolRemoveCancelled: () => ['dj_pool_remove_cancelled'],
  logDjPoolRemoveConfirmed: () => ['dj_pool_remove_confirmed'],

  // Player
  logPlayerPlay: () => ['player_play'],
  logPlayerPause: () => ['player_pause'],
  logPlayerClose: () => ['player_close'],
  logPlayerMute: () => ['player_mute'],
  logPlayerUnmute: () => ['player_unmute'],
  // The defaults stand in for undefined only, and they bypass `given`: a track without a title is
  // logged with an empty `track_title` instead of lacking the parameter.
  logPlayerTrackLoad: (track_title = '', track_artist = '') => ['player_track_load', { track_title, track_artist }],
  // Expects a level from 0 to 1 and logs whole percent: 0.756 becomes 75.6 and is rounded to 76. A
  // caller that already passes percent would log figures a hundred times too high.
  logPlayerVolumeChange: (level: number) => ['player_volume_change', { volume: Math.round(level * 100) }],
  // The index is passed on as it is, so setting, moving and triggering a cue should count from the
  // same start to be comparable.
  logPlayerCueTrigger: (cue_index: number, method: 'key' | 'click') => ['player_cue_trigger', { cue_index, method }],
  logPlayerCueSet: (cue_index: number, method: 'key' | 'click') => ['player_cue_set', { cue_index, method }],
  logPlayerCueMove: (cue_index: number) => ['player_cue_move', { cue_index }],
  // `beats` appears only when the caller knows it, so its absence means an unknown length and not
  // a length of 0.
  logPlayerLoopCreate: (source: 'quick' | 'manual', beats?: number) => [
    'player_loop_create',
    { source, ...given({ beats }) },
  ],
  logPlayerLoopToggle: (is_active: boolean) => ['player_loop_toggle', { is_active }],
  logPlayerLoopEdit: () => ['player_loop_edit'],
  logPlayerLoopDelete: () => ['player_loop_delete'],
  logPlayerShortcutLegendOpen: () => ['player_shortcut_legend_open'],
  // The bank goes out just as the caller counts it; nothing here shifts it to start from 0 or 1.
  logPlayerCueBankSwitch: (bank: number) => ['player_cue_bank_switch', { bank }],

  // Updates and feature use
  logUpdateAvailable: (version?: string) => ['app_update_available', given({ version })],
  // An empty version is dropped as well as a missing one, which leaves an empty record beside the
  // name.
  logUpdateDownload: (version?: string) => ['app_update_download', given({ version })],
  logUpdateInstall: (version?: string) => ['app_update_install', given({ version })],
  logUpdateDismiss: (version?: string) => ['app_update_dismiss', given({ version })],
  logUpdateError: (version?: string) => ['app_update_error', given({ version })],
  logUpdateRetry: (version?: string) => ['app_update_retry', given({ version })],
  // The names of feature and action are free text, so their spelling has to agree between callers.
  // A duration of 0 is kept; only a missing one is left out.
  logFeatureEngagement: (feature: string, action: string, duration_ms?: number) => [
    'feature_engagement',
    { feature, action, ...given({ duration_ms }) },
  ],
} satisfies Record<string, (...args: never[]) => UsageEvent>;

/** Leaves out what the caller did not give. */
function given(optional: Record<string, EventValue | undefined>): Record<string, EventValue | undefined> {
  // Compares with undefined and the empty string instead of testing for truth, because 0 and false
  // are proper values. From `{ count: 0, version: '' }` only `count` remains.
  return Object.fromEntries(Object.entries(optional).filter(([, value]) => value !== undefined && value !== ''));
}
