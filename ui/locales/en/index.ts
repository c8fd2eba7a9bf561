import accounts from './accounts';
import frame from './frame';
import library from './library';
import myMusic from './my-music';
import navigation from './navigation';
import player from './player';
import table from './table';

const messages = { ...navigation, ...frame, ...accounts, ...library, ...myMusic, ...player, ...table };

export type MessageKey = keyof typeof messages;
export default messages;
