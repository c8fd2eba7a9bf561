import { execFile } from 'node:child_process';
import { basename, delimiter, dirname, isAbsolute, join } from 'node:path';
import type { FileFilter, FolderDialog, MessageBox, SaveDialog } from '../../desktop-shell';
import { isProgram } from '../find-browser';

type InWords<Dialog> = Omit<Dialog, 'title'> & { title?: string };

/** What a dialog tool is started with. */
export type DialogCall = string[] | { args: string[]; environment: Record<string, string> };

/**
 * A program that shows the system's own dialogs, and how it is called for each of them. It prints the chosen paths one a
 * line, or the label of the pressed button, and nothing when the user gives up. What it lacks is drawn in the window.
 */
export interface DialogTool {
  program: string;
  showError(title: string, message: string): DialogCall;
  /** Left out where the tool lets only one folder be chosen. */
  chooseFolders?(dialog: InWords<FolderDialog>): DialogCall;
  chooseSavePath(dialog: InWords<SaveDialog>): DialogCall;
  /** Left out where the tool cannot show buttons of our choice. */
  showMessage?(box: MessageBox & { title: string; message: string; buttons: string[] }): DialogCall;
  /** Whether the user gave up, or pressed a button of ours, when the program reports an error. */
  isAnswer(code: number | string | null | undefined, errors: string): boolean;
}

/** The programs of Linux desktops tell an answer by this code. */
const isCodeOne: DialogTool['isAnswer'] = (code) => code === 1;

const zenity: DialogTool = {
  program: 'zenity',
  isAnswer: isCodeOne,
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
  isAnswer: isCodeOne,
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
  // The number of "User canceled". Every failure ends with code 1.
  isAnswer: (_code, errors) => errors.includes('(-128)'),
  showError: (title, message) => macAlert(title, { message, as: 'critical' }),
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
    macAlert(title === message ? title : `${title}: ${message}`, {
      message: detail ?? '',
      as: type === 'error' ? 'critical' : type === 'warning' ? 'warning' : 'informational',
      // The system puts the last button first.
      buttons: [...buttons].reverse(),
      defaultButton: buttons[defaultButton],
    }),
};

/** Virus scanners can stop it. Its chooser of folders is the old tree, which takes one at a time. */
const powershell: DialogTool = {
  program: 'powershell.exe',
  // Who gives up is no error there.
  isAnswer: () => false,
  showError: (title, message) =>
    windowsScript(['[Windows.Forms.MessageBox]::Show($front, $env:MESSAGE, $env:TITLE, "OK", "Error")'], {
      TITLE: title,
      MESSAGE: message,
    }),
  chooseSavePath: ({ title = 'Save As', defaultPath = '', filters = [] }) =>
    windowsScript(
      [
        '$d = New-Object System.Windows.Forms.SaveFileDialog',
        '$d.Title = $env:TITLE',
        '$d.InitialDirectory = $env:FOLDER',
        '$d.FileName = $env:NAME',
        '$d.Filter = $env:FILTER',
        'if ($d.ShowDialog($front) -eq "OK") { $d.FileName }',
      ],
      {
        TITLE: title,
        FOLDER: isAbsolute(defaultPath) ? dirname(defaultPath) : '',
        NAME: basename(defaultPath),
        FILTER: filters.map((filter) => `${filter.name}|${patterns(filter).replaceAll(' ', ';')}`).join('|'),
      },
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

/** The lines that the program printed. Fails when it did, and not when the user gave up. */
export function runDialogTool({ program, isAnswer }: DialogTool, call: DialogCall): Promise<string[]> {
  const { args, environment } = Array.isArray(call) ? { args: call, environment: {} } : call;
  const options = { env: { ...process.env, ...environment }, windowsHide: true };
  return new Promise((resolve, reject) => {
    execFile(program, args, options, (error, output, errors) => {
      if (error && !isAnswer(error.code, errors)) reject(error);
      else resolve(output.split(/\r?\n/).filter(Boolean));
    });
  });
}

function patterns({ extensions }: FileFilter): string {
  return extensions.map((extension) => `*.${extension}`).join(' ');
}

const macAlert = (title: string, options: object) =>
  macScript('app.displayAlert(title, options).buttonReturned', options, title);

/** The options travel as an argument: nothing in them is ever read as a script. */
function macScript(expression: string, options: object, title = ''): string[] {
  const body = `const options = JSON.parse(argv[0]); const title = argv[1]; const app = Application.currentApplication();
    app.includeStandardAdditions = true;
    try { app.activate(); } catch (error) { /* Then the dialog may stand behind the window. */ }
    if (options.defaultLocation) options.defaultLocation = Path(options.defaultLocation); return ${expression};`;
  return ['-l', 'JavaScript', '-e', `function run(argv) { ${body} }`, JSON.stringify(options), title];
}

/** The texts travel as variables: nothing in them is ever read as a script, and no scanner takes it for a hidden one. */
function windowsScript(lines: string[], environment: Record<string, string>): DialogCall {
  const preparation = [
    'Add-Type -AssemblyName System.Windows.Forms',
    '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
    // What fails from here on ends it, so that the dialog is drawn in the window.
    '$ErrorActionPreference = "Stop"',
    // Windows does not show the first window of a program that was started out of sight, unless it belongs to another one.
    '$front = New-Object System.Windows.Forms.Form -Property @{TopMost=$true}',
  ];
  return { args: ['-NoProfile', '-STA', '-Command', [...preparation, ...lines].join('; ')], environment };
}

function isInstalled(program: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => isProgram(join(folder, program)));
}
