import { formatDate } from '#shared/text/dates.ts';
import type { Db } from '../db/connection.ts';
import { latestParameterPackage } from '../db/stores/parametre/parameter-packages.ts';
import type { JobTrigger } from './job.ts';

/** Brings the legal parameters up to date from their source. */
export interface ParameterFeed {
  /** `ran` is false when its own rule said that no check was due. */
  run(trigger: JobTrigger): Promise<{ ran: boolean; message: string }>;
}

/** A further check that follows the parameters' own; its message may be empty. */
export type ParameterHook = () => Promise<string | null>;

interface CheckParts {
  db: Db;
  feed?: ParameterFeed;
  hooks: readonly ParameterHook[];
}

function latestPackageText(db: Db): string {
  const latest = latestParameterPackage(db);
  if (!latest) return 'Henüz parametre paketi içe aktarılmadı.';
  const signature = latest.signatureOk ? 'imzası doğrulanmış' : 'imzası doğrulanamamış';
  return `Son parametre paketi ${latest.version} (${signature}), ${formatDate(latest.importedAt)} tarihinde içe aktarıldı.`;
}

/** A hook that fails takes nothing from the others: its failure stands in the job's message. */
async function hookMessage(hook: ParameterHook): Promise<string | null> {
  try {
    return await hook();
  } catch (error) {
    return `Ek denetim tamamlanamadı: ${error instanceof Error ? error.message : String(error)}`;
  }
}

export async function checkParameters({ db, feed, hooks }: CheckParts, trigger: JobTrigger): Promise<string> {
  const checked = await feed?.run(trigger);
  if (checked && !checked.ran) return checked.message;
  const messages = [checked?.message ?? latestPackageText(db)];
  for (const hook of hooks) {
    const message = await hookMessage(hook);
    if (message) messages.push(message);
  }
  return messages.join(' ');
}
