/*
 * Checks how the library follows drives that come, go, change places or fail to be listed. The
 * real detection, repository and rescan services run together on a test database. The mount table
 * is replaced by the variable `mounted`, which a test changes before it asks for a look. What
 * follows a drive's return is collected in `steps`, and what the window is told in `window.sent`.
 * Work after a return runs in the background, so `steps` is polled rather than read at once.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { installTestShell, TestWindow } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import type { ReturnedDrive } from '../../later-features';
import { registerMainWindow } from '../../shell/main-window';
import { whenDriveReturns } from '../../when-drive-returns';
import { emptyLibrary } from '../tracks/library-reset';
import type { DetectedVolume } from './mounted-volumes';
import { VolumeAutoRescanService } from './volume-auto-rescan-service';
import { VolumeDetectionService } from './volume-detection-service';
import { VolumeRepository } from './volume-repository';

const system: DetectedVolume = { mountPath: '/', volumeName: '/', volumeType: 'local' };
/**
 * The id has to look like a disk's, made of hex digits and dashes: with 'A' and 'B' two drives at
 * one path are told apart, while a name such as 'G' would count as no id at all.
 */
const usb: DetectedVolume = {
  mountPath: '/media/ann/USB',
  volumeName: 'USB',
  volumeType: 'removable',
  fileSystemId: 'A',
};
const empty: DetectedVolume = { mountPath: '/media/ann/Empty', volumeName: 'Empty', volumeType: 'removable' };

let library: ReturnType<typeof openTestDatabase>;
let volumes: VolumeRepository;
/**
 * Undefined stands for a mount table that cannot be read.
 */
let mounted: DetectedVolume[] | undefined;
let detection: VolumeDetectionService;
let window: TestWindow;
const steps: string[] = [];
let isWritingTags = false;

beforeEach(async () => {
  installTestShell();
  window = new TestWindow();
  registerMainWindow(window);
  library = openTestDatabase();
  volumes = new VolumeRepository();
  // The folders go in before the drive, since storing a new drive links the folders that lie under
  // its path. The drive gets id 1 and the folders 1 and 2, which the expectations below rely on.
  for (const path of ['/media/ann/USB/A', '/media/ann/USB/B'])
    library.run('INSERT INTO folders (path) VALUES (?)', [path]);
  volumes.createOrUpdateVolume(usb);

  mounted = [system];
  isWritingTags = false;
  steps.length = 0;
  detection = new VolumeDetectionService(volumes, async () => {
    if (!mounted) throw new Error('no mount table');
    return mounted;
  });
  // Fails after its step is noted, so that a scan in `steps` shows that the failure did not hold
  // it up.
  const processForVolume = async (mountPath: string) => {
    steps.push(`moved what waited for ${mountPath}`);
    throw new Error('which keeps nothing else from running');
  };
  const startLibraryScan = async (ids: number[]) => steps.push(`scanned folders ${ids}`) > 0;
  const services = {
    library: { deletion: { pendingDeletions: { processForVolume } }, libraryScan: { startLibraryScan } },
    dj: { markers: { writeBack: { repeatFailed: async () => undefined } } },
    tags: { queue: { isActive: isWritingTags } },
    later: {},
  };
  // The flag is copied into the stub at each return, as the object above took only its value at
  // setup.
  const whenReturned = (drive: ReturnedDrive) => {
    services.tags.queue.isActive = isWritingTags;
    return whenDriveReturns(drive, services as never);
  };
  const service = new VolumeAutoRescanService(volumes, detection, whenReturned);
  service.startMonitoring();
  // The first look only records what is there: USB goes offline without a message. Without it, a
  // drive mounted by a test would itself be part of that first look and be no news.
  await detection.checkVolumesNow();
});
// The polling has to end before the database closes, or a later look would use a closed one.
afterEach(() => {
  detection.stopWatching();
  registerMainWindow(undefined);
  library.close();
});

const online = () =>
  volumes
    .getAllVolumes()
    .filter(({ isOnline }) => isOnline)
    .map(({ volumeName }) => volumeName);

test('a drive that returns is announced, then its deletions are carried out and its folders scanned', async () => {
  expect(online()).toEqual(['/']);
  mounted = [system, usb];
  await detection.checkVolumesNow();
  await expect.poll(() => steps).toEqual(['moved what waited for /media/ann/USB', 'scanned folders 1,2']);
  expect(online()).toEqual(['/', 'USB']);
  const volume = { volumeId: 1, volumeName: 'USB', affectedFolderCount: 2 };
  const message = 'Drive reconnected - scanning 2 folders';
  expect(window.sent).toEqual([
    { channel: 'volume:status-changed', payload: [{ ...volume, isOnline: true }] },
    { channel: 'volume:reconnect-notification', payload: [{ volumeName: 'USB', folderCount: 2, message }] },
  ]);

  // Leaving keeps the drive's row and its folder links, so the count is still 2.
  mounted = [system];
  await detection.checkVolumesNow();
  expect(online()).toEqual(['/']);
  expect(window.sent.at(-1)?.payload).toEqual([{ ...volume, isOnline: false }]);
});

test('another drive in the place of one with folders is none of the library’s', async () => {
  mounted = [system, usb];
  await detection.checkVolumesNow();
  await expect.poll(() => steps).toHaveLength(2);
  // B gets no row and no steps, because the place belongs to A, which has folders. A's return then
  // brings the steps from 2 to 4.
  mounted = [system, { ...usb, fileSystemId: 'B' }];
  await detection.checkVolumesNow();
  expect(online()).toEqual(['/']);
  mounted = [system, usb];
  await detection.checkVolumesNow();
  await expect.poll(() => steps).toHaveLength(4);
  expect(online()).toEqual(['/', 'USB']);
});

test('a drive without folders, or one that returns while tags are written, is not scanned', async () => {
  isWritingTags = true;
  mounted = [system, usb, empty];
  await detection.checkVolumesNow();
  await expect.poll(() => steps).toHaveLength(2);
  // One more turn of the event loop gives an unwanted scan the chance to show up.
  await new Promise(setImmediate);
  expect(steps).toEqual(['moved what waited for /media/ann/USB', 'moved what waited for /media/ann/Empty']);
});

test('a drive that comes while a look is under way is there for whoever asks then', async () => {
  mounted = [system];
  await detection.checkVolumesNow();
  // This look reads `mounted` at once and so misses USB. The two calls below share a single look
  // that follows it.
  const running = detection.checkVolumesNow();
  mounted = [system, usb];
  await Promise.all([detection.checkVolumesNow(), detection.checkVolumesNow()]);
  expect(online()).toEqual(['/', 'USB']);
  await running;
});

test('a look that fails says nothing of any drive', async () => {
  mounted = undefined;
  await expect(detection.checkVolumesNow()).rejects.toThrow('no mount table');
  expect(online()).toEqual(['/']);
  // The failure comes before anything is compared, so the drives last seen stay as they were.
  expect(window.sent).toEqual([]);
});

test('a drive is forgotten when the user adds a folder in its place, and its folders follow the drives', async () => {
  const holders = () =>
    library
      .query('SELECT mountPath FROM folders f JOIN volumes v ON v.id = f.volumeId ORDER BY f.id')
      .map(({ mountPath }) => mountPath);
  // USB is offline here, yet its row still holds both folders.
  expect(holders()).toEqual([usb.mountPath, usb.mountPath]);
  expect(await detection.findVolumeOf('/home/ann/Music')).toMatchObject({ mountPath: '/' });
  expect(holders()).toEqual([usb.mountPath, usb.mountPath]);

  // USB is stored for this path but not mounted, so its row is deleted. Both folders fall to '/',
  // the next volume that holds them, though only A was asked for.
  expect(await detection.findVolumeOf('/media/ann/USB/A')).toMatchObject({ mountPath: '/' });
  expect(holders()).toEqual(['/', '/']);
  // It was only away after all.
  mounted = [system, usb];
  await detection.checkVolumesNow();
  expect(holders()).toEqual([usb.mountPath, usb.mountPath]);
});

test('the drives are stored anew for the folders of an emptied library', async () => {
  mounted = [system, usb];
  await detection.checkVolumesNow();
  emptyLibrary(library);
  // The next look now counts as a first one and stores what is mounted. A comparison with the
  // drives last seen would find no change and store nothing.
  detection.forgetDrives();
  expect(await detection.findVolumeOf('/media/ann/USB/A')).toMatchObject({ mountPath: usb.mountPath });
});
