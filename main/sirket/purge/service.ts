/*
 * Registers the operations that preview a company's deletion, carry it out and clean up the disk
 * afterwards. A deletion has two stages: the first checks the order and writes the backup, the
 * second checks again and deletes the records, since things may change while the backup is
 * written. Files and database copies are not removed with the records but put on a stored list,
 * which the clean-up works through later. The answer and the audit entry are both built from the
 * summary that the deletion itself returned.
 */
import { basename } from 'node:path';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  companiesVeriliSil,
  companiesVeriliSilOnizleme,
  companiesVeriliSilTemizlik,
  companiesVeriliSilTemizlikDurumu,
} from '#shared/contracts/sirket/company-purge.ts';
import { VERI_TURLERI } from '#shared/data/data-kinds.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { groupPurgeCounts } from '#shared/sirket/companies/purge-groups.ts';
import { isNameTyped } from '#shared/sirket/companies/typed-name.ts';
import { withTransaction } from '../../db/connection.ts';
import { COMPANY_CHANGED_MESSAGE, purgeCompany } from '../../db/purge/purge-company.ts';
import { summarizeCompanyPurge } from '../../db/purge/summary.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { refreshCompanyScope } from '../../security/session-user.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import type { WrittenBackup } from '../../yedek/write-file.ts';
import { requireCompany } from '../companies/company.ts';
import { assertMayCleanUp, cleanDisk, settleLeftovers } from './clean-up.ts';
import { leftoversOf, readLeftovers, writeLeftovers } from './leftovers.ts';
import { takeMandatoryBackup } from './mandatory-backup.ts';
import { blockersOf, previewOf, previewPurge } from './preview.ts';

type PurgeInput = InputOf<typeof companiesVeriliSil>;

export function registerCompanyPurgeService(router: Router, deps: ServiceDeps): void {
  router.handle(companiesVeriliSilOnizleme, (input, ctx) => ({
    items: previewPurge(input, ctx, router),
    backupDir: deps.yonetim.backups.backupDir,
  }));
  // What prepare resolves to arrives as the handler's third argument, so the deletion can't start
  // without a written backup.
  router.handle(
    companiesVeriliSil,
    (input, ctx, backup: WrittenBackup) => purge(input, ctx, router, backup),
    {
      prepare: (input, ctx) => backUpBeforePurge(input, ctx, router, deps),
    },
  );
  // Slow work on the disk is done in prepare, and settleLeftovers then deals with its outcome.
  router.handle(companiesVeriliSilTemizlik, settleLeftovers, {
    prepare: (input, ctx) => cleanDisk(input, ctx, { ...deps, router }),
  });
  router.handle(companiesVeriliSilTemizlikDurumu, (_input, ctx) => {
    assertMayCleanUp(ctx);
    return { items: readLeftovers(ctx.db) };
  });
}

async function backUpBeforePurge(
  input: PurgeInput,
  ctx: HandlerContext,
  router: Router,
  deps: ServiceDeps,
): Promise<WrittenBackup> {
  const company = requireNamedCompany(input, ctx);
  // One transaction around the whole preview, so that its counts, blockers and fingerprint
  // describe the same state of the database.
  const { blockers, version, fingerprint } = withTransaction(ctx.handle, () =>
    previewOf(ctx, router, company),
  );
  // Blockers come before the comparison, so a user whose company is not archived reads that reason
  // rather than that something has changed.
  assertUnblocked(blockers);
  if (version !== input.version || fingerprint !== input.fingerprint)
    throw new ZvError('DOGRULAMA', COMPANY_CHANGED_MESSAGE);
  return takeMandatoryBackup(company.code, ctx.now, deps);
}

function purge(
  input: PurgeInput,
  ctx: HandlerContext,
  router: Router,
  backup: WrittenBackup,
): ResultOf<typeof companiesVeriliSil> {
  // The company is read and its name compared a second time, as it could have been renamed or
  // removed during the backup.
  const company = requireNamedCompany(input, ctx);
  const { id, code, name } = company;
  const countNext = () => input.next.map((nextId) => summarizeCompanyPurge(ctx.db, nextId).fingerprint);
  // Has to run before the deletion, and the second count after it; the difference shows what this
  // deletion took from the companies that are next.
  const countedBefore = countNext();
  // Work may have begun while the backup was written.
  const { summary, deletedRows } = purgeCompany(ctx.repo, input, (found) =>
    assertUnblocked(blockersOf(ctx, router, company, found)),
  );
  const countedAfter = countNext();
  // Built from the summary, because the rows that told of the files and copies are already gone.
  const leftovers = leftoversOf(code, summary);
  // Entries from earlier deletions are kept and the new ones go behind them; replacing the list
  // would lose track of what is still on the disk.
  if (leftovers.length) writeLeftovers(ctx.repo, [...readLeftovers(ctx.db), ...leftovers]);
  refreshCompanyScope(ctx);
  veriDegisti(ctx, { companyId: null, periodId: null, turler: VERI_TURLERI });

  const groups = groupPurgeCounts(summary.tables);
  const { path, sizeBytes, sha256, createdAt } = backup;
  const fileName = basename(path);
  // Records counts, the backup's file name and its hash, but neither the company's name nor the
  // contents of its records.
  auditRecord(ctx, {
    table: 'companies',
    id,
    companyId: id,
    before: { kod: code, durum: company.status, surum: company.version },
    after: {
      silindi: true,
      verileriyleBirlikte: true,
      toplamKayit: deletedRows,
      gruplar: Object.fromEntries(groups.map(({ key, count }) => [key, count])),
      tablolar: Object.fromEntries(summary.tables.map(({ table, count }) => [table, count])),
      ayarSayisi: summary.settingsKeys.length,
      kapaliDonem: summary.closedPeriods,
      kapaliAy: summary.closedMonths,
      yedek: { dosya: fileName, sha256 },
      diskTemizligi: leftovers.length,
    },
    reason: input.reason,
  });
  // pendingCleanup counts only what this deletion added to the list, not what was waiting before.
  return {
    id,
    code,
    name,
    deletedRecords: deletedRows,
    groups,
    backup: { fileName, path, sizeBytes, sha256, createdAt },
    pendingCleanup: leftovers.length,
    reportFiles: summary.reportFiles,
    recounted: input.next.flatMap((nextId, index) => {
      const [before = '', after = ''] = [countedBefore[index], countedAfter[index]];
      return before === after ? [] : { id: nextId, before, after };
    }),
  };
}

/** The company that the user meant: he has typed its name. */
function requireNamedCompany({ id, confirmName }: PurgeInput, ctx: HandlerContext): CompanyRow {
  // A signed-in user is required before the company is read.
  ctx.requireUser();
  const company = requireCompany(ctx.db, id);
  if (!isNameTyped(confirmName, company.name))
    throw fieldError(
      'confirmName',
      'Yazdığınız unvan şirketin unvanıyla aynı değil; silme yapılmadı. Unvanı büyük/küçük harf ve noktalama dahil aynen yazın.',
      { issue: 'Unvan eşleşmiyor.' },
    );
  return company;
}

function assertUnblocked(blockers: readonly string[]): void {
  // All the reasons go into one message, separated by spaces, and an empty list passes.
  if (blockers.length) throw new ZvError('DOGRULAMA', blockers.join(' '));
}
