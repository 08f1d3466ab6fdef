// The programs of this computer that the reading of copies relies on.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { programFiles } from '#workers/sql/programs.ts';

/** In the data folder. */
export const TOOLS_DIR = 'Araclar';

interface FoundTool {
  path: string;
  /** Named by `ZV_SQLCMD`, downloaded into the data folder, or installed. */
  origin: 'ortam' | 'indirilen' | 'path';
}

export interface ToolEnvironment {
  findSqlcmd(): FoundTool | undefined;
}

export const createToolEnvironment = (dataDir: string): ToolEnvironment => ({
  findSqlcmd() {
    const places: FoundTool[] = [
      { path: process.env.ZV_SQLCMD ?? '', origin: 'ortam' },
      { path: join(dataDir, TOOLS_DIR, 'sqlcmd.exe'), origin: 'indirilen' },
      ...programFiles().map((folder) => ({
        path: join(folder, 'SqlCmd', 'sqlcmd.exe'),
        origin: 'path' as const,
      })),
    ];
    return places.find(({ path }) => existsSync(path));
  },
});
