import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DataPaths } from '../../runtime/data-paths.ts';
import type { CommandLine } from '../../start/command-line.ts';
import { DEVAM_DOSYASI } from './own-items.ts';

export const devamDosyaYolu = ({ dataDir }: Pick<DataPaths, 'dataDir'>) => join(dataDir, DEVAM_DOSYASI);

/** Whether a start has anything to do with a reset. Every start asks, before its window may come up. */
export const resetIsDue = ({ fabrikaSifirla, fabrikaUygula }: CommandLine, paths: DataPaths): boolean =>
  fabrikaSifirla || Boolean(fabrikaUygula) || existsSync(devamDosyaYolu(paths));
