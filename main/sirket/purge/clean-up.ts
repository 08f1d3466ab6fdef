/*
 * Removes from disk what deleted companies left behind and keeps the list of leftovers up to date.
 * The work has two steps: cleanDisk tries the items and returns an outcome for each, and
 * settleLeftovers then applies these outcomes to the stored list. The list itself isn't changed by
 * the first step, so without the second a removed file would still be listed.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  ALL_COMPANIES_REQUIRED,
  type companiesVeriliSilTemizlik,
} from '#shared/contracts/sirket/company-purge.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { STORAGE_KEY_PATTERN } from '../../files/file-store.ts';
import { removePath } from '../../files/held-files.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { type Leftover, PURGE_CLEANUP_SETTING, readLeftovers, writeLeftovers } from './leftovers.ts';
import { dropLocalCopy } from './local-copies.ts';

type CleanUpInput = InputOf<typeof companiesVeriliSilTemizlik>;

/** For each item that was tried: why it is still there, or null when it is gone. */
export type CleanUpOutcomes = ReadonlyMap<string, string | null>;

/**
 * The list spans companies and its items belong to deleted ones, so access to single companies
 * isn't enough. Both steps check this for themselves.
 */
export function assertMayCleanUp({ scope }: HandlerContext): void {
  if (!scope.all) throw new ZvError('YETKI_YOK', ALL_COMPANIES_REQUIRED);
}

export async function cleanDisk(
  { dismissIds }: CleanUpInput,
  ctx: HandlerContext,
  { router, files, logger }: Pick<ServiceDeps, 'files' | 'logger'> & { router: Router },
): Promise<CleanUpOutcomes> {
  assertMayCleanUp(ctx);
  const outcomes = new Map<string, string | null>();
  for (const { id, kind, ref } of readLeftovers(ctx.db)) {
    // Dismissed items are left to the user's word, and copies on a server instance can't be
    // removed by the program. Neither gets an outcome.
    if (dismissIds.includes(id) || kind === 'ornek_kopya') continue;
    try {
      // The await inside the try matters: a rejected removal is caught here, and the loop goes on
      // to the next item.
      await (kind === 'dosya' ? removeStoredFile(files.rootDir, ref) : dropLocalCopy(router, ref));
      outcomes.set(id, null);
    } catch (error) {
      const cause = kullaniciIletisi(error, 'ayrıntı günlük dosyasında', {
        baglam: 'Kalıcı silme temizliği',
        gunluk: (line) => logger.warn(line),
      });
      outcomes.set(
        id,
        kind === 'dosya'
          ? `Yüklenen dosya silinemedi (${cause}). Dosyayı kullanan programı kapatıp "Yeniden dene" deyin.`
          : `LocalDB kopyası düşürülemedi (${cause}). Kaynak program kapalıyken "Yeniden dene" deyin.`,
      );
    }
  }
  return outcomes;
}

async function removeStoredFile(folder: string, storageKey: string): Promise<void> {
  // The key is checked before it becomes part of a path, so a value of another form never reaches
  // the removal.
  if (!STORAGE_KEY_PATTERN.test(storageKey))
    throw new ZvError('DOGRULAMA', 'Dosya anahtarı beklenen biçimde değil; güvenlik için silinmedi.');
  const path = join(folder, storageKey);
  await removePath(path);
  // A removal that returned without an error isn't taken as proof; a file that is still there
  // counts as a failure and stays listed.
  if (existsSync(path)) throw new ZvError('DOGRULAMA', 'Dosya kullanımda olduğu için silinemedi.');
}

/** Takes what is gone off the list; it may have grown since the disk was cleaned. */
export function settleLeftovers(
  { dismissIds }: CleanUpInput,
  ctx: HandlerContext,
  outcomes: CleanUpOutcomes,
) {
  assertMayCleanUp(ctx);
  // The list is read afresh, so leftovers added in the meantime aren't overwritten.
  const items = readLeftovers(ctx.db);
  const kept = items.filter(({ id }) => !dismissIds.includes(id));
  // Null means gone. An item that wasn't tried yields undefined and stays unchanged; one that
  // failed stays with its new message and one more attempt.
  const leftovers = kept
    .filter(({ id }) => outcomes.get(id) !== null)
    .map((item): Leftover => {
      const message = outcomes.get(item.id);
      return message ? { ...item, message, attempts: item.attempts + 1 } : item;
    });
  writeLeftovers(ctx.repo, leftovers);
  // With five items, one dismissed and two removed, kept is 4 and leftovers is 2, which gives 1
  // dismissed and 2 cleaned.
  const dismissed = items.length - kept.length;
  const cleaned = kept.length - leftovers.length;
  auditRecord(ctx, {
    table: 'settings',
    id: PURGE_CLEANUP_SETTING,
    after: { temizlenen: cleaned, elleTemizlendi: dismissed, kalan: leftovers.length },
  });
  return { cleaned, dismissed, leftovers };
}
