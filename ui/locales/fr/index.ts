import type { Messages } from '../locale';
import accounts from './accounts';
import frame from './frame';
import library from './library';
import navigation from './navigation';
import table from './table';

const messages: Messages = { ...navigation, ...frame, ...accounts, ...library, ...table };

export default messages;
