/*
 * Judges a selection of fiscal periods for archiving, restoring or deletion, then carries out what
 * was accepted and audits it. prepareBulk loads what the checks need for the whole selection and
 * yields a refusal text or an acceptance per period; carryOut then runs the action's callback.
 * Each callback changes the period before writing its audit record. Archiving and restoring end by
 * judging the companies concerned anew, which has to come after the changes.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  BulkItem,
  BulkOutcome,
  periodsBulkArchive,
  periodsBulkDelete,
  periodsBulkRestore,
} from '#shared/contracts/sirket/archiving.ts';
import { closedMonthIn, periodDeletabilityOf } from '#shared/sirket/companies/deletability.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { countPeriodReferences } from '../../db/stores/linkage.ts';
import { deleteEmptyPeriod } from '../../db/stores/removal.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { closedMonthsOf, type FiscalPeriodRow, findFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { type BulkAction, carryOut, type PreparedItems, prepareItems } from '../companies/bulk-items.ts';
import { archivePeriod, latestAnalysis, restorePeriod } from './archive.ts';
import { yearInTheWay } from './year-in-the-way.ts';

const labelOf = ({ label }: FiscalPeriodRow) => label;

/**
 * The action is 'arsiv', 'geri' or 'sil'. The three handlers differ in which checks of refusalOf
 * they reach, so a new check must be placed with all three in mind.
 */
export function prepareBulk(
  ctx: HandlerContext,
  items: readonly BulkItem[],
  action: BulkAction,
): PreparedItems<FiscalPeriodRow> {
  const { db, scope } = ctx;
  const ids = items.map(({ id }) => id);
  const rows = findFiscalPeriods(db, ids);
  // Several periods of one company lead to one id here, so companies and closed months are loaded
  // once per company.
  const companyIds = [...new Set(rows.map(({ companyId }) => companyId))];
  const companies = new Map(
    listCompanies(db, { includeArchived: true, companyIds }).map((company) => [company.id, company]),
  );
  const closedMonths = closedMonthsOf(db, companyIds);
  // References matter for deletion alone; the other actions ask for none and leave refusalOf
  // before it reads them.
  const references = countPeriodReferences(db, action === 'sil' ? ids : []);

  // The first reason found is the one the user sees, and null accepts the period. The permission
  // check stands first, so that the state of a company out of reach isn't told.
  const refusalOf = (
    period: FiscalPeriodRow,
    { version }: BulkItem,
    accepted: readonly FiscalPeriodRow[],
  ): string | null => {
    const { id, companyId, label, status } = period;
    const company = companies.get(companyId);
    if (!scope.all && !scope.ids.has(companyId)) return `${label} dönemi için yetkiniz yok; atlandı.`;
    if (company?.status === 'kapali')
      return `${company.name} kapalı olduğu için dönemleri değiştirilemez; önce şirketi etkinleştirin.`;
    if (period.version !== version)
      return `${label} dönemi siz listeye bakarken başka bir işlemle değişmiş; listeyi yenileyip yeniden seçin.`;
    // Restoring returns here and so isn't held up by closed months. Periods already accepted count
    // as being in use: with 07/2025–06/2026 accepted first, 2025 is refused, although both are
    // still archived.
    if (action === 'geri')
      return status === 'arsiv'
        ? yearInTheWay(db, companyId, period, accepted)
        : `${label} dönemi arşivde değil; geri alınacak bir şey yok.`;
    if (action === 'arsiv' && status === 'arsiv') return `${label} dönemi zaten arşivde.`;
    const months = closedMonths.get(companyId) ?? [];
    const month = closedMonthIn(period, months);
    if (month)
      return `${label} döneminde kapatılmış bir ay (${formatMonth(month)}) var; ay kapanışı korunduğu için atlandı. Önce ayı yeniden açın.`;
    if (action === 'arsiv') return null;
    // A period without references gets an empty list. The general text stands in when the period
    // isn't deletable but no reason came with the verdict.
    const { deletable, reason } = periodDeletabilityOf(period, references.get(id) ?? [], months);
    return deletable ? null : (reason ?? `${label} dönemi silinemez.`);
  };
  return prepareItems(items, {
    rows,
    labelOf,
    refusalOf,
    unknown: {
      label: 'Bilinmeyen dönem',
      message: 'Dönem bulunamadı (başka bir işlemle silinmiş olabilir); listeyi yenileyin.',
    },
  });
}

/**
 * A company with three accepted periods is judged once, since the Set drops repeated ids.
 */
function judgeAnew({ repo }: HandlerContext, { accepted }: PreparedItems<FiscalPeriodRow>): void {
  const { judge } = latestAnalysis.get();
  for (const companyId of new Set(accepted.map((period) => period.companyId))) judge(repo, companyId);
}

export function archivePeriods(
  { items, reason }: InputOf<typeof periodsBulkArchive>,
  ctx: HandlerContext,
): BulkOutcome {
  const prepared = prepareBulk(ctx, items, 'arsiv');
  const outcome = carryOut(ctx, prepared, labelOf, (period) => {
    // The argument is evaluated first: the period is archived, and the status it then has goes
    // into the audit record beside the row as it was loaded.
    auditPeriod(ctx, period, { status: archivePeriod(ctx.repo, period, reason).status }, reason);
    return `${period.label} dönemi arşive alındı.`;
  });
  judgeAnew(ctx, prepared);
  return outcome;
}

export function restorePeriods(
  { items, reason }: InputOf<typeof periodsBulkRestore>,
  ctx: HandlerContext,
): BulkOutcome {
  const prepared = prepareBulk(ctx, items, 'geri');
  const outcome = carryOut(ctx, prepared, labelOf, (period) => {
    // The status is taken from the restored row, not assumed: a period that was closed before it
    // was archived comes back as 'kapali'.
    auditPeriod(ctx, period, { status: restorePeriod(ctx.repo, period, reason).status }, reason);
    return `${period.label} dönemi arşivden çıkarıldı.`;
  });
  judgeAnew(ctx, prepared);
  return outcome;
}

export function deletePeriods(
  { items, reason }: InputOf<typeof periodsBulkDelete>,
  ctx: HandlerContext,
): BulkOutcome {
  return carryOut(ctx, prepareBulk(ctx, items, 'sil'), labelOf, (period) => {
    // The version from the loaded row goes along with the id. No row with a new status remains
    // afterwards, so the audit record carries a deletion mark instead.
    deleteEmptyPeriod(ctx.repo, period.id, period.version, reason);
    auditPeriod(ctx, period, { silindi: true }, reason);
    return `${period.label} dönemi kalıcı silindi; son hali sürüm geçmişinde saklanır.`;
  });
}

function auditPeriod(
  ctx: HandlerContext,
  before: FiscalPeriodRow,
  after: { status: string } | { silindi: true },
  reason: string,
): void {
  const { id, companyId } = before;
  auditRecord(ctx, { table: 'fiscal_periods', id, companyId, before, after, reason });
}
