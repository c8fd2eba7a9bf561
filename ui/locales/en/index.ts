import accounts from './accounts';
import frame from './frame';
import library from './library';
import navigation from './navigation';
import table from './table';

const messages = { ...navigation, ...frame, ...accounts, ...library, ...table };

export type MessageKey = keyof typeof messages;
export default messages;
