/*
 * Holds the sidebar's entries as plain data: single links and groups of links, in the order in
 * which they are drawn. MainDrawer walks menuItems and lets the type field choose between a
 * NavItem and a NavCollapse, which in turn draws its children as NavItem rows. Two small builders
 * make the entries, so that the id and the title key of each one are the same string.
 */
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import ExploreOutlined from '@mui/icons-material/ExploreOutlined';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FindReplaceRounded from '@mui/icons-material/FindReplaceRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import HomeOutlined from '@mui/icons-material/HomeOutlined';
import LibraryMusicOutlined from '@mui/icons-material/LibraryMusicOutlined';
import LinkOffRounded from '@mui/icons-material/LinkOffRounded';
import MusicNoteRounded from '@mui/icons-material/MusicNoteRounded';
import PlaylistPlayRounded from '@mui/icons-material/PlaylistPlayRounded';
import QueueMusicRounded from '@mui/icons-material/QueueMusicRounded';
import SupportAgentRounded from '@mui/icons-material/SupportAgentRounded';
import TextFieldsRounded from '@mui/icons-material/TextFieldsRounded';
import TranslateRounded from '@mui/icons-material/TranslateRounded';
import UploadFileOutlined from '@mui/icons-material/UploadFileOutlined';
import type { SvgIconProps } from '@mui/material/SvgIcon';
import type { ComponentType } from 'react';
import { AiSparkleIcon } from '../../kit/icons/ai-sparkle-icon';
import { AppleMusicIcon, BrivoraIcon, SpotifyIcon, TidalIcon } from '../../kit/icons/brand-icons';
import type { MessageKey } from '../../locales/locale';

/**
 * What links and groups share. The id serves as React key, as the name in analytics and as the key
 * under which a badge or a group's open state is looked up, so it has to be unique and stay the
 * same.
 */
interface MenuEntry {
  id: string;
  title: MessageKey;
  icon: ComponentType<SvgIconProps>;
}

export interface MenuLink extends MenuEntry {
  type: 'item';
  url: string;
}

/**
 * Children are links only, so the menu is at most two levels deep.
 */
export interface MenuCollapse extends MenuEntry {
  type: 'collapse';
  children: MenuLink[];
}

/**
 * Takes the id as a MessageKey though MenuEntry allows any string, because the same value becomes
 * the title that is looked up as a text: link('home', ...) shows text('home').
 */
const link = (id: MessageKey, url: string, icon: MenuEntry['icon']): MenuLink => ({
  type: 'item',
  id,
  title: id,
  url,
  icon,
});
const collapse = (id: MessageKey, icon: MenuEntry['icon'], children: MenuLink[]): MenuCollapse => ({
  type: 'collapse',
  id,
  title: id,
  icon,
  children,
});

/**
 * An entry added here appears in the sidebar without further changes there; its id must exist as a
 * message key, or it does not compile.
 */
export const menuItems: (MenuLink | MenuCollapse)[] = [
  link('discover', '/discover', ExploreOutlined),
  link('home', '/home', HomeOutlined),
  link('ai-agent', '/ai-agents', AiSparkleIcon),
  collapse('library', LibraryMusicOutlined, [
    link('my-music', '/music/my-music', MusicNoteRounded),
    link('manage-folders', '/music/manage-folders', FolderOpenRounded),
    link('duplicates', '/music/duplicates', ContentCopyRounded),
    link('wishlist', '/music/wishlist', FavoriteBorderRounded),
    link('set-history', '/music/set-history', HistoryRounded),
  ]),
  collapse('text-tools', FindReplaceRounded, [
    link('find-replace', '/music/text-tools/find-replace', FindReplaceRounded),
    link('change-case', '/music/text-tools/change-case', TextFieldsRounded),
    link('convert-characters', '/music/text-tools/convert-characters', TranslateRounded),
    link('strip-urls', '/music/text-tools/strip-urls', LinkOffRounded),
  ]),
  collapse('playlists', QueueMusicRounded, [
    link('brivora-events', '/brivora-events', BrivoraIcon),
    link('curated-playlists', '/playlists/curated-playlists', PlaylistPlayRounded),
    link('import-spotify', '/playlists/import-spotify', SpotifyIcon),
    link('import-apple', '/playlists/import-apple', AppleMusicIcon),
    link('import-tidal', '/playlists/import-tidal', TidalIcon),
    link('import-file', '/playlists/import-file', UploadFileOutlined),
    link('import-text', '/playlists/import-text', TextFieldsRounded),
  ]),
  link('support', '/support', SupportAgentRounded),
];
