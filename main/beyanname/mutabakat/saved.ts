// A saved reconciliation keeps its result, whatever becomes of the list and the ledger; then it says so.

import { countsOf, summaryOf } from '#shared/beyanname/mutabakat/matching/outcome.ts';
import type {
  MutabakatSonucu,
  mutabakatKaydet,
  mutabakatKayitArsivle,
  mutabakatKayitlar,
} from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { Steps } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { basisJson } from '#shared/money/settled.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { karsilastirmaTetikleAralik } from '../../belge/comparisons.ts';
import { bulgulariYazCtx } from '../../bulgu/write.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { reconciliationFiles, reconciliationMatches } from '../../db/schema/index.ts';
import {
  listReconciliationMatches,
  type ReconciliationMatchRow,
} from '../../db/stores/beyanname/reconciliation-matches.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { mutabakatBulgulari, mutabakatScope, mutabakatScopeKey } from './findings.ts';
import { outdatedMatch, resultOf } from './settled.ts';

/**
 * Kept this narrow so that a report's build context can be passed to kayitOku as well as a
 * handler's.
 */
type Reader = Pick<HandlerContext, 'db' | 'assertCompanyAccess'>;

const TABLE = 'reconciliation_matches';

/**
 * A figure without a value stays null, so that an unknown difference is not stored as zero.
 */
const minorOf = ({ value }: FigureDto) => (value === null ? null : decimalToMinor(D(value)));

/**
 * Keeps the result both as columns and whole as canonical JSON. The company must be active before
 * anything is written, and the row must exist before the findings, since they carry its id.
 */
export function saveReconciliation(
  { title, note, eslestirme }: InputOf<typeof mutabakatKaydet>,
  ctx: HandlerContext,
  result: MutabakatSonucu,
) {
  const { companyId, baslangic: periodStart, bitis: periodEnd } = eslestirme;
  requireActiveCompany(ctx, companyId);
  // These fields go into the row and into the audit record alike, so a field added here shows up
  // in both.
  const head = { title, fileId: result.dosya.id, ledgerBatchId: result.muavin.id, ...countsOf(result) };
  const row = saveWithHistory(
    reconciliationMatches,
    {
      ...head,
      companyId,
      periodStart,
      periodEnd,
      note,
      accountPrefix: result.hesapOneki,
      differenceMinor: minorOf(result.ozet.toplamFark),
      declaredBaseMinor: minorOf(result.beyan.beyanMatrah),
      summary: summaryOf(result),
      resultJson: canonicalJson(result),
      basisJson: basisJson({}),
    },
    ctx.repo,
    'Mutabakat kaydedildi',
  );
  writeFindings(ctx, row, result);
  auditRecord(ctx, { table: TABLE, id: row.id, companyId, after: head });
  return { ...row, result };
}

/**
 * The findings rest on two records, the reconciliation and its list. Their scope key is taken from
 * the result, so when tellAgain writes an unchanged result again, it lands under the same key.
 */
function writeFindings(
  ctx: HandlerContext,
  { id, companyId }: { id: string; companyId: string },
  result: MutabakatSonucu,
): void {
  const written = bulgulariYazCtx(ctx, {
    companyId,
    periodId: result.muavin.periodId,
    runId: id,
    restsOn: [id, result.dosya.id],
    unjudged: [],
    sourceType: 'karsilastirma',
    scopeKey: mutabakatScopeKey(result),
    items: mutabakatBulgulari(result, id),
  });
  // A failed write is logged and goes no further: the reconciliation stays saved and the caller
  // gets its row, though the findings may be missing.
  if (written.durum === 'hata') ctx.logger.warn('Mutabakatın bulguları yazılamadı.', written.hata);
}

/** Writes the findings of each list's newest reconciliation again, once what had taken its place is gone. */
export function tellAgain(
  ctx: HandlerContext,
  companyId: string,
  isMeant: (saved: Pick<ReconciliationMatchRow, 'fileId' | 'accountPrefix'>) => boolean,
): void {
  const saved = listReconciliationMatches(ctx.db, { companyId, statuses: ['aktif'] }).filter(isMeant);
  // Grouping keeps the store's order within each list, so the first of a group is the newest only
  // as long as the store returns newest first. With r3 and r1 on one list and r2 on another, the
  // order r3, r2, r1 gives the groups [r3, r1] and [r2], and r3 and r2 are written again.
  const ofLists = Map.groupBy(saved, ({ fileId, accountPrefix }) => mutabakatScope(fileId, accountPrefix));
  for (const [newest] of ofLists.values()) {
    // A result that can't be read is passed over here, where kayitOku would throw, so one such
    // record doesn't keep the other lists from being written.
    const result = newest && resultOf(requireSaved(ctx, newest.id));
    // A reconciliation whose list is no longer active stays silent, even if it is the newest.
    if (result && findById(ctx, reconciliationFiles, newest.fileId)?.status === 'aktif')
      writeFindings(ctx, newest, result);
  }
}

/**
 * Access can be judged only after loading, because the company is known from the row. An unknown
 * id therefore ends in BULUNAMADI before any access check.
 */
function requireSaved(ctx: Reader, id: string) {
  const row = findById(ctx, reconciliationMatches, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kayıtlı mutabakat'));
  ctx.assertCompanyAccess(row.companyId);
  return row;
}

/**
 * A generator, since judging each row may take many steps; the caller has to drive it to get the
 * list.
 */
export function* listSaved(
  { companyId }: InputOf<typeof mutabakatKayitlar>,
  { db }: Reader,
): Steps<ResultOf<typeof mutabakatKayitlar>> {
  const listed: ResultOf<typeof mutabakatKayitlar> = [];
  for (const saved of listReconciliationMatches(db, { companyId, statuses: ['aktif'] }))
    listed.push({ ...saved, outdated: yield* outdatedMatch(db, saved) });
  return listed;
}

export type ReadMatch = ReconciliationMatchRow & { result: MutabakatSonucu };

export function* kayitOku(ctx: Reader, id: string): Steps<ReadMatch> {
  const row = requireSaved(ctx, id);
  const result = resultOf(row);
  if (!result)
    throw new ZvError('DOGRULAMA', 'Kayıtlı mutabakatın sonucu okunamadı; mutabakatı yeniden kaydedin.');
  const outdated = yield* outdatedMatch(ctx.db, row);
  // The staleness warning goes first, in a copy made for this reading; the stored result is left
  // as it was saved.
  return { ...row, result: outdated ? { ...result, uyarilar: [outdated, ...result.uyarilar] } : result };
}

export function archiveReconciliation(change: InputOf<typeof mutabakatKayitArsivle>, ctx: HandlerContext) {
  const { id, status, reason } = change;
  // Read before the change, because the audit record below needs the old status.
  const before = requireSaved(ctx, id);
  // Has to come before tellAgain, which looks at active records only. In the other order, the
  // reconciliation being archived would still be the newest of its list and its own findings would
  // be written again.
  const row = changeStatus(ctx, reconciliationMatches, before, change, ['aktif']);
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId: row.companyId,
    before: { status: before.status },
    after: { status },
    reason,
  });
  // The list's reconciliation before this one speaks again; without any, the comparison of its period does.
  tellAgain(
    ctx,
    row.companyId,
    (one) => one.fileId === row.fileId && one.accountPrefix === row.accountPrefix,
  );
  // Asked for whether or not tellAgain found an earlier reconciliation to write.
  karsilastirmaTetikleAralik(ctx, row.companyId, row.periodStart, row.periodEnd, ['efatura_muavin']);
  return row;
}
