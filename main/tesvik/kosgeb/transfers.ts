// What a KOSGEB file passes on: its money to the cash plan, its lines to the general support records.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { kosDestekKaydiEsitle, kosNakitPlaninaAktar } from '#shared/contracts/tesvik/kosgeb/views.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { ContractPhase } from '#shared/tesvik/destek/support-records.ts';
import { planSupportLines } from '#shared/tesvik/kosgeb/cash.ts';
import { KOS_BENEFIT_KIND, type KosStage } from '#shared/tesvik/kosgeb/codes.ts';
import { supportOfLine } from '#shared/tesvik/kosgeb/support-amount.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { kosSupportLines } from '../../db/schema/index.ts';
import { listKosSupportLines, readWithCredits } from '../../db/stores/tesvik/kosgeb/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireOwned } from '../../router/guards.ts';
import { transferToPlan } from '../dosya/cash-items.ts';
import { syncSupport } from '../dosya/support-record.ts';
import { openFile } from './records.ts';

/**
 * Turns the active lines of one file into cash plan items and ties each item back to its line. The
 * amounts come from planSupportLines, which gets the file with its credits and the lines, while
 * transferToPlan writes the items and calls back for the label and the link.
 */
export function transferToCashPlan(
  { companyId, fileId }: InputOf<typeof kosNakitPlaninaAktar>,
  ctx: HandlerContext,
): ResultOf<typeof kosNakitPlaninaAktar> {
  const file = openFile(ctx, companyId, fileId);
  // Only 'aktif' lines take part here; syncSupportLine below reads the lines of the file without
  // this filter.
  const lines = listKosSupportLines(ctx.db, {
    companyIds: [companyId],
    fileIds: [fileId],
    statuses: ['aktif'],
  });
  const transferred = transferToPlan(ctx, planSupportLines(readWithCredits(ctx.db, file), lines), {
    companyId,
    counterparty: 'KOSGEB',
    linkedTable: 'kos_support_lines',
    // paymentId is matched against the ids of the support lines. A planned item that matches none
    // keeps the title it came with.
    labelOf: ({ paymentId, title }) => lines.find(({ id }) => id === paymentId)?.element ?? title,
    sameRecord: 'satıra',
    // The line is read again instead of taken from `lines`, so that the save carries its current
    // version. An id with no row is passed over without an error.
    link(id, cashflowItemId, reason) {
      const line = findById(ctx, kosSupportLines, id);
      if (line)
        saveWithHistory(kosSupportLines, { id, version: line.version, cashflowItemId }, ctx.repo, reason);
    },
  });
  // The audit entry belongs to the file and holds only what was created; each linked line gets its
  // own history entry in `link`.
  auditRecord(ctx, {
    table: 'kos_files',
    id: fileId,
    companyId,
    action: 'nakit-plani',
    after: { created: transferred.created },
  });
  return transferred;
}

/**
 * A stage without an entry here becomes 'yok' in syncSupportLine, so a new stage needs an entry
 * only if it has a contract phase.
 */
const CONTRACT_PHASES: Readonly<Partial<Record<KosStage, ContractPhase>>> = {
  taahhut: 'izleme',
  izleme: 'izleme',
  odeme: 'odeme',
  kapanis: 'kapanis',
};

/** A project, a party, a period or a tax effect that somebody added to the support record stays there. */
export function syncSupportLine(
  { companyId, lineId }: InputOf<typeof kosDestekKaydiEsitle>,
  ctx: HandlerContext,
): ResultOf<typeof kosDestekKaydiEsitle> {
  // The input names only the line, so the line is checked against the company first and then leads
  // to its file.
  const { fileId } = requireOwned(ctx, kosSupportLines, { id: lineId, companyId }, 'Destek satırı');
  const file = openFile(ctx, companyId, fileId);
  // The whole set is needed, as supportOfLine works out one line's amount with the other lines at
  // hand.
  const lines = listKosSupportLines(ctx.db, { companyIds: [companyId], fileIds: [fileId] });
  const line = lines.find(({ id }) => id === lineId);
  // The line was found just above, so its absence from its own file is a broken assumption and not
  // a wrong input.
  if (!line) throw new Error('A file holds its lines.');
  // This stops before syncSupport, so a line that records a repayment leaves no support record
  // behind.
  if (line.returnsLineId)
    throw fieldError(
      'lineId',
      "Bu satır KOSGEB'e geri verilen paradır; destek kaydı olmaz. Ödenen satırın destek kaydını güncelleyin.",
    );
  const { programId, versionId, callId } = file;
  const { support, isNew } = syncSupport(
    ctx,
    line.supportId,
    {
      companyId,
      programId,
      versionId,
      callId,
      title: `${file.title} · ${line.element}`,
      benefitKind: KOS_BENEFIT_KIND[line.supportKind],
      ...supportOfLine(readWithCredits(ctx.db, file), line, lines),
      contractPhase: CONTRACT_PHASES[file.stage] ?? 'yok',
      decisionDate: file.decisionOn,
      decisionRef: file.decisionRef,
    },
    {
      created: 'KOSGEB satırından destek kaydı oluşturuldu',
      updated: 'KOSGEB satırından destek kaydı güncellendi',
    },
    'kos-esitle',
  );
  // A new record must be written back to the line, because the next run finds the record through
  // line.supportId. An existing one is linked already, and its line isn't saved again.
  if (isNew)
    saveWithHistory(
      kosSupportLines,
      { id: lineId, version: line.version, supportId: support.id },
      ctx.repo,
      'Destek kaydına bağlandı',
    );
  const { id: supportId, benefitKind, amountState, amountMinor } = support;
  return { supportId, benefitKind, amountState, amountMinor };
}
