import type { FolderInfo } from '../../common/library';

/** Shows the library's folders. It alone knows them: a folder that is added takes in those that lie within it. */
export async function loadFolders(show: (folders: FolderInfo[]) => void): Promise<void> {
  try {
    show((await globalThis.RendererBridge?.ipc.invoke('folder:getAll')) ?? []);
  } catch (error) {
    console.error('[StartupOverlay] Failed to load folders:', error);
  }
}

/** A failure is only logged: the library's next list tells whether the folder is gone. */
export async function removeFolder(id: number): Promise<void> {
  try {
    const isRemoved = await globalThis.RendererBridge?.ipc.invoke('folder:remove', id);
    if (!isRemoved) console.error('[StartupOverlay] Failed to remove folder:', id);
  } catch (error) {
    console.error('[StartupOverlay] Failed to remove folder:', error);
  }
}
