export { default as accounts } from './accounts';
export { default as crates } from './crates';
export { default as frame } from './frame';
export { default as library } from './library';
export { default as myMusic } from './my-music';
export { default as navigation } from './navigation';
export { default as player } from './player';
export { default as table } from './table';
