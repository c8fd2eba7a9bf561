import { execFile } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { basename, delimiter, join } from 'node:path';
import type { FileFilter, FolderDialog, MessageBox, SaveDialog } from '../../desktop-shell';

type InWords<Dialog> = Omit<Dialog, 'title'> & { title?: string };

/**
 * A program that shows the system's own dialogs: its arguments for each of them. It prints the chosen paths one a
 * line, or the label of the pressed button, and nothing when the user gives up.
 */
export interface DialogTool {
  program: string;
  showError(title: string, message: string): string[];
  chooseFolders(dialog: InWords<FolderDialog>): string[];
  chooseSavePath(dialog: InWords<SaveDialog>): string[];
  /** Left out where the tool cannot show buttons of our choice. */
  showMessage?(box: MessageBox & { title: string; message: string; buttons: string[] }): string[];
}

const zenity: DialogTool = {
  program: 'zenity',
  showError: (title, message) => ['--error', '--no-markup', `--title=${title}`, `--text=${message}`],
  chooseFolders: ({ title = 'Select Folder', defaultPath, multiple }) => [
    '--file-selection',
    '--directory',
    `--title=${title}`,
    '--separator=\n',
    ...(multiple ? ['--multiple'] : []),
    ...(defaultPath ? [`--filename=${join(defaultPath, '/')}`] : []),
  ],
  chooseSavePath: ({ title = 'Save As', defaultPath = '', filters = [] }) => [
    '--file-selection',
    '--save',
    '--confirm-overwrite',
    `--title=${title}`,
    `--filename=${defaultPath}`,
    ...filters.map((filter) => `--file-filter=${filter.name} | ${patterns(filter)}`),
  ],
  showMessage: ({ type, title, message, detail, buttons }) => [
    ...(buttons.length === 1 && type !== 'question'
      ? [`--${type}`, `--ok-label=${buttons[0]}`]
      : ['--question', '--switch', ...buttons.map((label) => `--extra-button=${label}`)]),
    '--no-markup',
    `--title=${title}`,
    `--text=${[message, detail].filter(Boolean).join('\n\n')}`,
  ],
};

const kdialog: DialogTool = {
  program: 'kdialog',
  showError: (title, message) => [`--title=${title}`, '--error', message],
  chooseFolders: ({ title = 'Select Folder', defaultPath = '.' }) => [
    `--title=${title}`,
    '--getexistingdirectory',
    defaultPath,
  ],
  chooseSavePath: ({ title = 'Save As', defaultPath = '.', filters = [] }) => [
    `--title=${title}`,
    '--getsavefilename',
    defaultPath,
    filters.map((filter) => `${filter.name} (${patterns(filter)})`).join('\n'),
  ],
};

const osascript: DialogTool = {
  program: 'osascript',
  showError: (title, message) =>
    macScript('app.displayAlert(options.title, options).buttonReturned', { title, message, as: 'critical' }),
  chooseFolders: ({ title, defaultPath, multiple }) =>
    macScript('[].concat(app.chooseFolder(options)).join("\\n")', {
      withPrompt: title ?? 'Select Folder',
      multipleSelectionsAllowed: multiple ?? false,
      ...(defaultPath && { defaultLocation: defaultPath }),
    }),
  chooseSavePath: ({ title, defaultPath }) =>
    macScript('String(app.chooseFileName(options))', {
      withPrompt: title ?? 'Save As',
      ...(defaultPath && { defaultName: basename(defaultPath) }),
    }),
  showMessage: ({ type, title, message, detail, buttons, defaultButton = 0 }) =>
    macScript('app.displayAlert(options.title, options).buttonReturned', {
      title: title === message ? title : `${title}: ${message}`,
      message: detail ?? '',
      as: type === 'error' ? 'critical' : type === 'warning' ? 'warning' : 'informational',
      // The system puts the last button first.
      buttons: [...buttons].reverse(),
      defaultButton: buttons[defaultButton],
    }),
};

const powershell: DialogTool = {
  program: 'powershell.exe',
  showError: (title, message) =>
    windowsScript([`[Windows.Forms.MessageBox]::Show(${windowsText(message)}, ${windowsText(title)}, 'OK', 'Error')`]),
  chooseFolders: ({ title = 'Select Folder', defaultPath = '' }) =>
    windowsDialog('FolderBrowserDialog', { Description: title, SelectedPath: defaultPath }, 'SelectedPath'),
  chooseSavePath: ({ title = 'Save As', defaultPath = '', filters = [] }) =>
    windowsDialog(
      'SaveFileDialog',
      {
        Title: title,
        FileName: defaultPath,
        Filter: filters.map((filter) => `${filter.name}|${patterns(filter).replaceAll(' ', ';')}`).join('|'),
      },
      'FileName',
    ),
};

const TOOLS: Partial<Record<NodeJS.Platform, DialogTool[]>> = {
  darwin: [osascript],
  win32: [powershell],
  linux: process.env.XDG_CURRENT_DESKTOP?.includes('KDE') ? [kdialog, zenity] : [zenity, kdialog],
};

/** The system's dialogs, where a program for them is installed. */
export function findDialogTool(): DialogTool | undefined {
  const tools = TOOLS[process.platform] ?? [];
  return process.platform === 'linux' ? tools.find(({ program }) => isInstalled(program)) : tools[0];
}

/** The lines that the program printed. Code 1 means that the user gave up, or pressed a button of ours. */
export function runDialogTool({ program }: DialogTool, args: string[]): Promise<string[]> {
  return new Promise((resolve, reject) => {
    execFile(program, args, (error, output) => {
      if (error && error.code !== 1) reject(error);
      else resolve(output.split(/\r?\n/).filter(Boolean));
    });
  });
}

function patterns({ extensions }: FileFilter): string {
  return extensions.map((extension) => `*.${extension}`).join(' ');
}

/** The options travel as an argument: nothing in them is ever read as a script. */
function macScript(expression: string, options: object): string[] {
  const body = `const options = JSON.parse(argv[0]); const app = Application.currentApplication();
    app.includeStandardAdditions = true; app.activate();
    if (options.defaultLocation) options.defaultLocation = Path(options.defaultLocation); return ${expression};`;
  return ['-l', 'JavaScript', '-e', `function run(argv) { ${body} }`, JSON.stringify(options)];
}

function windowsDialog(kind: string, settings: Record<string, string>, answer: string): string[] {
  return windowsScript([
    `$d = New-Object System.Windows.Forms.${kind}`,
    ...Object.entries(settings).map(([name, value]) => `$d.${name} = ${windowsText(value)}`),
    `if ($d.ShowDialog((New-Object System.Windows.Forms.Form -Property @{TopMost=$true})) -eq 'OK') { $d.${answer} }`,
  ]);
}

/** Each value travels as base64, so that nothing in it is ever read as a script. */
function windowsText(value: string): string {
  const encoded = Buffer.from(value).toString('base64');
  return `([Text.Encoding]::UTF8.GetString([Convert]::FromBase64String('${encoded}')))`;
}

function windowsScript(lines: string[]): string[] {
  const preparation = [
    'Add-Type -AssemblyName System.Windows.Forms',
    '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
  ];
  return ['-NoProfile', '-STA', '-Command', [...preparation, ...lines].join('; ')];
}

function isInstalled(program: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, program), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}
