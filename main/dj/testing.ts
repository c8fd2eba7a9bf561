import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import nativePath, { dirname, join, parse } from 'node:path';
import type { SeratoVolumeInfo } from './detection/serato-volumes';
import { seratoDatabasePath } from './serato/serato-folders';
import { serializeEntries, textEntry } from './serato/tlv';
import type { SystemPlaces } from './system-places';

/** What a system of another kind tells of a user with this home folder, in paths of this one unless others are given. */
export function placesOn(
  platform: NodeJS.Platform,
  home: string,
  { path = nativePath, ...others }: Partial<SystemPlaces> = {},
): SystemPlaces {
  return {
    platform,
    home,
    mountFolder: platform === 'darwin' ? '/Volumes' : undefined,
    applicationData: home,
    localApplicationData: home,
    music: path.join(home, 'Music'),
    documents: path.join(home, 'Documents'),
    path,
    ...others,
  };
}

/** As Serato names a file that lies on the system's own drive. */
export function fromRoot(path: string): string {
  return path.slice(parse(path).root.length).replaceAll('\\', '/');
}

/** A Mac in a folder of its own, with a Serato library in the home folder and on two drives. */
export class TestMac {
  readonly root = realpathSync(mkdtempSync(join(tmpdir(), 'harbenlow-mac-')));
  readonly home = join(this.root, 'Users', 'ana');
  readonly usb = join(this.root, 'Volumes', 'USB');
  /** Its path begins like that of the other. */
  readonly usb2 = join(this.root, 'Volumes', 'USB 2');
  readonly places = placesOn('darwin', this.home, {
    mountFolder: dirname(this.usb),
    applicationData: join(this.home, 'Library', 'Application Support'),
  });
  readonly volumes: SeratoVolumeInfo[] = [
    { seratoDir: this.home, volumeRoot: this.root },
    { seratoDir: this.usb, volumeRoot: this.usb },
    { seratoDir: this.usb2, volumeRoot: this.usb2 },
  ];

  constructor() {
    for (const { seratoDir } of this.volumes) {
      const version = textEntry('vrsn', '2.0/Serato Scratch LIVE Database');
      this.write(seratoDatabasePath(seratoDir), Buffer.concat(serializeEntries([version])));
    }
  }

  /** Answers the path. */
  write(path: string, content: string | Buffer = ''): string {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, content);
    return path;
  }

  remove(): void {
    rmSync(this.root, { recursive: true, force: true });
  }
}
