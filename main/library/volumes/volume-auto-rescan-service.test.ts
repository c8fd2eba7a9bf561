import { afterEach, beforeEach, expect, test } from 'vitest';
import { installTestShell, TestWindow } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { registerMainWindow } from '../../shell/main-window';
import type { PendingDeletionProcessor } from '../deletion/pending-deletion-processor';
import type { DetectedVolume } from './mounted-volumes';
import { VolumeAutoRescanService } from './volume-auto-rescan-service';
import { VolumeDetectionService } from './volume-detection-service';
import { VolumeRepository } from './volume-repository';

const system: DetectedVolume = { mountPath: '/', volumeName: '/', volumeType: 'local' };
const usb: DetectedVolume = { mountPath: '/media/ann/USB', volumeName: 'USB', volumeType: 'removable' };
const empty: DetectedVolume = { mountPath: '/media/ann/Empty', volumeName: 'Empty', volumeType: 'removable' };

let library: ReturnType<typeof openTestDatabase>;
let volumes: VolumeRepository;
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
  const volume = volumes.createOrUpdateVolume(usb);
  for (const path of ['/media/ann/USB/A', '/media/ann/USB/B'])
    library.run('INSERT INTO folders (path, volumeId) VALUES (?, ?)', [path, volume?.id ?? null]);

  mounted = [system];
  isWritingTags = false;
  steps.length = 0;
  detection = new VolumeDetectionService(volumes, async () => mounted);
  const pendingDeletions = {
    processForVolume: async (mountPath: string) => steps.push(`moved what waited for ${mountPath}`),
  } as unknown as PendingDeletionProcessor;
  const service = new VolumeAutoRescanService(volumes, detection, pendingDeletions, {
    scanFolders: async (ids) => steps.push(`scanned folders ${ids}`) > 0,
    isWritingTags: () => isWritingTags,
  });
  await service.startMonitoring();
});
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

  mounted = [system];
  await detection.checkVolumesNow();
  expect(online()).toEqual(['/']);
  expect(window.sent.at(-1)?.payload).toEqual([{ ...volume, isOnline: false }]);
});

test('a drive without folders, or one that returns while tags are written, is not scanned', async () => {
  isWritingTags = true;
  mounted = [system, usb, empty];
  await detection.checkVolumesNow();
  await expect.poll(() => steps).toHaveLength(2);
  await new Promise(setImmediate);
  expect(steps).toEqual(['moved what waited for /media/ann/USB', 'moved what waited for /media/ann/Empty']);
});

test('a look that fails says nothing of any drive', async () => {
  mounted = undefined;
  await detection.checkVolumesNow();
  expect(online()).toEqual(['/']);
  expect(window.sent).toEqual([]);
});
