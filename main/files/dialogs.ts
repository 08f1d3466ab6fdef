import { join } from 'node:path';
import type { FileFilter, Shell } from '#shell/types.ts';

export interface OpenOptions {
  title: string;
  filters: readonly FileFilter[];
}

export interface SaveOptions extends OpenOptions {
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
}

export function createFileDialogs(shell: Shell): FileDialogs {
  return {
    async pickFile({ title, filters }) {
      const [path] = await shell.dialogs.openFiles({ title, filters, multiple: false });
      return path ?? null;
    },
    pickFiles: ({ title, filters }) => shell.dialogs.openFiles({ title, filters, multiple: true }),
    saveFile: ({ title, filters, defaultFileName, defaultDir = shell.documentsDir }) =>
      shell.dialogs.saveFile({ title, filters, defaultPath: join(defaultDir, defaultFileName) }),
    pickFolder: ({ title }) => shell.dialogs.openFolder({ title }),
  };
}
