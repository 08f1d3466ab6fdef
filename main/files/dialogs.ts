import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { FileFilter, Shell } from '#shell/types.ts';
import type { OpenFileQueue } from './open-file-queue.ts';

export interface OpenOptions {
  title: string;
  filters: readonly FileFilter[];
  /** The flow that asks; a file that was chosen for it beforehand answers. */
  akis?: string;
}

export interface SaveOptions {
  title: string;
  filters: readonly FileFilter[];
  defaultFileName: string;
  /** The folder to start in; the user's documents by default. */
  defaultDir?: string;
}

/** The file dialogs that services ask with. Called while an operation prepares or finishes, never inside its transaction. */
export interface FileDialogs {
  /** null when cancelled, like all of them. */
  pickFile(options: OpenOptions): Promise<string | null>;
  pickFiles(options: OpenOptions): Promise<string[]>;
  saveFile(options: SaveOptions): Promise<string | null>;
  pickFolder(options: { title: string }): Promise<string | null>;
  /** The file that the operating system opened with the program, once; null when none of these kinds waits. */
  takeOpenedFile(filters: readonly FileFilter[]): string | null;
}

export interface DialogSurroundings {
  openFiles?: Pick<OpenFileQueue, 'take'>;
  /** In a self-check nobody answers: what is saved goes into a folder in here. */
  smokeDir?: string;
}

export function createFileDialogs(
  shell: Shell,
  { openFiles, smokeDir }: DialogSurroundings = {},
): FileDialogs {
  return {
    async pickFile({ title, filters }) {
      const [path] = await shell.dialogs.openFiles({ title, filters, multiple: false });
      return path ?? null;
    },
    pickFiles: ({ title, filters }) => shell.dialogs.openFiles({ title, filters, multiple: true }),
    async saveFile({ title, filters, defaultFileName, defaultDir = shell.documentsDir }) {
      if (!smokeDir)
        return shell.dialogs.saveFile({ title, filters, defaultPath: join(defaultDir, defaultFileName) });
      const outputDir = join(smokeDir, 'smoke-cikti');
      await mkdir(outputDir, { recursive: true });
      return join(outputDir, defaultFileName);
    },
    pickFolder: ({ title }) => shell.dialogs.openFolder({ title }),
    takeOpenedFile: (filters) => openFiles?.take(filters.flatMap(({ extensions }) => extensions)) ?? null,
  };
}
