import type { Messages } from '../locale';
import accounts from './accounts';
import frame from './frame';
import library from './library';
import myMusic from './my-music';
import navigation from './navigation';
import player from './player';
import table from './table';

const texts: Messages = { ...navigation, ...frame, ...accounts, ...library, ...myMusic, ...player, ...table };

/** French writes a blank before these signs, at which no line may break. */
const withFirmBlanks = Object.entries(texts).map(([key, text]) => [
  key,
  text.replace(/ (?=[?!:;»%])|(?<=«) /g, '\u00a0'),
]);

export default Object.fromEntries(withFirmBlanks) as Messages;
