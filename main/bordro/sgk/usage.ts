// Saved months against the declaration. The reconciliation is made at every read, never stored.
import { z } from 'zod';
import { missingMoney, moneyFigure } from '#shared/bordro/calculation.ts';
import { incentiveName } from '#shared/bordro/uygunluk/catalog.ts';
import { employmentSpan } from '#shared/bordro/uygunluk/employment.ts';
import { OUTCOMES, type ReconcileStatus, SGK_RECONCILE_LABELS } from '#shared/bordro/uygunluk/labels.ts';
import { notInsured } from '#shared/bordro/uygunluk/outcome.ts';
import { reconcileSgkAccrual } from '#shared/bordro/uygunluk/usage.ts';
import {
  type SgkUsageItem,
  type SgkUsageList,
  type sgkKullanim,
  type sgkKullanimGuncelle,
  usageAlertsSchema,
} from '#shared/contracts/bordro/sgk-aylik.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { holdsIn } from '#shared/dates/span.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { partial } from '#shared/money/figure.ts';
import { minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import { type Basis, outdatedBy, settledFigure, storedBasis } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { sgkEmployees, sgkUsage } from '../../db/schema/index.ts';
import {
  listSgkEmployees,
  type SgkEmployeeRow,
  type SgkWorkplaceRow,
} from '../../db/stores/bordro/sgk-staff.ts';
import { listSgkUsage, type SgkUsageRow } from '../../db/stores/bordro/sgk-usage.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { inUse, own, ownWorkplace, requireIncentiveKey } from './access.ts';
import { evaluateMonth, lira, minorOf, staffBasis } from './month.ts';
import type { ResearchShares } from './research-share.ts';

/**
 * The parts of a saved evaluation that the usage list reads back. An outcome outside OUTCOMES
 * makes the whole snapshot fail, not just that option.
 */
const snapshotSchema = z.object({
  doubt: z.string().optional(),
  alerts: usageAlertsSchema,
  options: z.array(z.object({ key: z.string(), outcome: z.enum(OUTCOMES) })),
});

/**
 * A snapshot that doesn't fit gives undefined instead of an error. The row is then still listed,
 * but without saved alerts, doubt or a known outcome for the used incentive.
 */
const savedMonthOf = ({ snapshotJson }: SgkUsageRow) =>
  snapshotSchema.safeParse(parseJson(snapshotJson)).data;

function usageDto(row: SgkUsageRow, employee: SgkEmployeeRow | undefined): SgkUsageItem {
  const { recommendedKey, usedKey } = row;
  const snapshot = savedMonthOf(row);
  // The used incentive is judged by the outcome it had when the month was saved. That is null when
  // nothing was used or when the key wasn't among the evaluated options.
  const { status, difference, message } = reconcileSgkAccrual({
    recommendedKey,
    usedKey,
    calculated: lira(row.calculatedSupportMinor),
    accrued: lira(row.accruedSupportMinor),
    usedOutcome: snapshot?.options.find(({ key }) => key === usedKey)?.outcome ?? null,
    doubt: snapshot?.doubt,
  });
  // The employee may be missing: the code then shows the placeholder and the name is null, so the
  // saved row isn't lost from the list.
  return {
    ...row,
    code: employee?.code ?? EMPTY_VALUE,
    displayName: employee?.displayName ?? null,
    period: row.periodKey,
    recommendedName: recommendedKey && incentiveName(recommendedKey),
    usedName: usedKey && incentiveName(usedKey),
    reconcile: {
      status,
      label: SGK_RECONCILE_LABELS[status],
      difference: difference?.toFixed(2) ?? null,
      message,
    },
    alerts: snapshot?.alerts ?? [],
  };
}

function sumOf(amounts: readonly (number | null)[], ifNone: string, lacking: string, doubt?: string) {
  // An empty list also lands here, since every holds for no elements. Zero is a known amount: [0,
  // null] gives a partial figure that names what is lacking, [0, 500] a full one, and [null, null]
  // a missing one with the ifNone text.
  if (amounts.every((amount) => amount === null)) return toFigureDto(missingMoney(ifNone));
  const sum = minorToDecimal(sumMinor(amounts));
  const sources = [src('hesap', 'sgk-kullanim', 'Kayıtlı aylık değerlendirmeler', { doubt })];
  return toFigureDto(
    amounts.includes(null) ? partial(sum, sources, [lacking], 'para') : moneyFigure(sum, sources),
  );
}

/** What an evaluation gives, as the user reads it. */
const outcomeOf = (key: string | null, supportMinor: number | null): Basis => ({
  'önerilen teşvik': key ? incentiveName(key) : 'yok',
  'destek tutarı': supportMinor === null ? 'bilinmiyor' : formatMoneyMinor(supportMinor),
});

/** Why somebody wasn't employed in the month after all. */
function absenceOf(employee: SgkEmployeeRow | undefined, period: string): string | null {
  // Null means there is no absence to report, either because the employment covers the month or
  // because the employee isn't known.
  if (!employee || holdsIn(employmentSpan(employee), period)) return null;
  // When notInsured finds no reason although the employment doesn't cover the month, the text
  // falls back to archiving without an exit date.
  const why = notInsured(employee, period);
  return why ? `${why}.` : 'Çalışan, işten çıkış tarihi girilmeden arşive alınmış.';
}

/** Why a saved month no longer fits its records, by the employee: evaluated anew it gives another incentive or amount. */
function outdatedRecommendations(
  ctx: HandlerContext,
  workplace: SgkWorkplaceRow,
  period: string,
  saved: readonly SgkUsageRow[],
  staff: ReadonlyMap<string, SgkEmployeeRow>,
  shares: ResearchShares,
): ReadonlyMap<string, string> {
  const [first] = saved;
  // An archived workplace isn't evaluated again, so its saved months get no such notice.
  if (!first || workplace.status !== 'aktif') return new Map();
  // Only active employees are evaluated anew. Those archived since stay in saved and are judged
  // below by their absence alone.
  const rows = saved.filter(({ employeeId }) => staff.get(employeeId)?.status === 'aktif');
  // The count stored with the first row stands for the whole month, so that the new evaluation
  // starts from the number the month was saved with.
  const { insuredCount } = first;
  const today = evaluateMonth({ workplaceId: workplace.id, period, insuredCount, rows }, ctx, shares);
  const evaluated = new Map(today.employees.map((one) => [one.employeeId, one]));
  return new Map(
    saved.flatMap(({ employeeId, recommendedKey, calculatedSupportMinor }) => {
      const now = evaluated.get(employeeId);
      const absence = absenceOf(staff.get(employeeId), period);
      // An archived employee whose employment still covers the month has neither a new evaluation
      // nor an absence. There is nothing to compare, so his row stays without a notice.
      if (!now && !absence) return [];
      // An absent employee is compared with no incentive and an amount of 0, even if he was
      // evaluated anew. Zero and null differ here: a saved null reads as unknown and so doesn't
      // equal the 0 of an absence. The advice is the absence if there is one, then the first error
      // of the new evaluation, then the general request to save again.
      const outdated = outdatedBy(
        `${formatMonth(period)} değerlendirmesi`,
        outcomeOf(recommendedKey, calculatedSupportMinor),
        absence
          ? outcomeOf(null, 0)
          : outcomeOf(now?.chosenKey ?? null, now ? minorOf(now.totalSupport) : null),
        absence ?? now?.errors[0] ?? 'Ayı yeniden değerlendirip kaydedin.',
      );
      return outdated ? [[employeeId, outdated] as const] : [];
    }),
  );
}

/** Why a month's total lacks somebody: he was entered after it was saved. */
function outdatedStaff(
  period: string,
  saved: readonly SgkUsageRow[],
  staff: readonly SgkEmployeeRow[],
): string | null {
  const evaluated = new Set(saved.map(({ employeeId }) => employeeId));
  // Somebody counts only if he was entered after each saved row was created. With rows created on
  // the 3rd and the 5th, an employee entered on the 4th is taken as left out knowingly or not yet
  // relevant to this notice, while one entered on the 6th makes the total outdated.
  const others = staff.some(
    (one) =>
      !evaluated.has(one.id) &&
      holdsIn(employmentSpan(one), period) &&
      saved.every(({ createdAt }) => one.createdAt > createdAt),
  );
  // The row updated last supplies the stored basis. With no saved rows then is undefined, and the
  // result is null although the test above holds for an empty list.
  const [then] = saved.toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  const basis = then && storedBasis(then);
  return others && basis
    ? outdatedBy(
        `${formatMonth(period)} toplamı`,
        basis,
        staffBasis(staff, period),
        'Ayı herkesle yeniden değerlendirip kaydedin.',
      )
    : null;
}

export function listUsage(
  { workplaceId, period }: InputOf<typeof sgkKullanim>,
  ctx: HandlerContext,
  shares: ResearchShares,
): SgkUsageList {
  const workplace = ownWorkplace(ctx, workplaceId);
  // Archived employees are loaded too, because saved rows may still name them.
  const employees = new Map(
    listSgkEmployees(ctx.db, workplaceId, true).map((employee) => [employee.id, employee]),
  );
  const saved = listSgkUsage(ctx.db, workplaceId, period);
  // Saved months are held against today's records only when one period is asked for. A list over
  // several periods comes without these notices.
  const outdated = period ? outdatedRecommendations(ctx, workplace, period, saved, employees, shares) : null;
  const items = saved.map((row) => {
    const item = usageDto(row, employees.get(row.employeeId));
    const message = outdated?.get(row.employeeId);
    const key = row.recommendedKey ?? '';
    // The notice goes in front of the saved alerts in a new item, so it is seen first and the
    // stored snapshot stays as it was.
    return message ? { ...item, alerts: [{ level: 'uyari' as const, key, message }, ...item.alerts] } : item;
  });
  const count = (...statuses: ReconcileStatus[]) =>
    items.filter(({ reconcile }) => statuses.includes(reconcile.status)).length;
  // A status that count isn't asked for adds to total only. Critical alerts are counted singly, so
  // one employee with two adds 2, and the outdated notices, being 'uyari', add none. The
  // calculated support is marked with the first outdated employee's message, and only if there is
  // none with the one about staff entered later. Its doubt is the first found among the snapshots.
  return {
    items,
    summary: {
      total: items.length,
      reconciled: count('uyumlu'),
      differences: count('tutar-farki', 'farkli-tesvik', 'uygun-olmayan-kullanim'),
      notDeclared: count('bildirilmedi'),
      criticalAlerts: items.flatMap(({ alerts }) => alerts).filter(({ level }) => level === 'kritik').length,
      calculatedSupport: settledFigure(
        sumOf(
          items.map((item) => item.calculatedSupportMinor),
          'Kayıtlı değerlendirme yok.',
          'tutarı hesaplanamayan kayıtlar',
          saved.flatMap((row) => savedMonthOf(row)?.doubt ?? [])[0],
        ),
        outdated?.values().next().value ??
          (period ? outdatedStaff(period, saved, [...employees.values()]) : null),
      ),
      accruedSupport: sumOf(
        // Where nothing was recommended or used, nothing accrues.
        items.flatMap(({ accruedSupportMinor, recommendedKey, usedKey }) =>
          (recommendedKey ?? usedKey) ? [accruedSupportMinor] : [],
        ),
        'SGK tahakkuk tutarı girilmemiş.',
        'tahakkuk tutarı girilmeyen kayıtlar',
      ),
    },
  };
}

/**
 * Picks the same two fields for both sides of the audit entry, so before and after can be compared
 * directly.
 */
const declared = ({ usedKey, accruedSupportMinor }: SgkUsageRow) => ({ usedKey, accruedSupportMinor });

export function updateUsage(input: InputOf<typeof sgkKullanimGuncelle>, ctx: HandlerContext): SgkUsageItem {
  const before = inUse(ctx, own(ctx, findById(ctx, sgkUsage, input.id), 'Kullanım kaydı'));
  // The incentive and the amount depend on each other: without a used incentive the amount must be
  // null, and even 0 is refused. An incentive without an amount is accepted and leaves the accrued
  // total partial.
  if (input.usedKey) requireIncentiveKey(input.usedKey, 'usedKey');
  else if (input.accruedSupportMinor !== null)
    throw fieldError('usedKey', 'Teşvik kullanılmadıysa SGK tahakkuk tutarı girilemez.');
  const row = saveWithHistory(sgkUsage, input, ctx.repo, 'Kullanılan teşvik ve tahakkuk bilgisi güncellendi');
  auditRecord(ctx, {
    table: 'sgk_usage',
    id: row.id,
    companyId: row.companyId,
    before: declared(before),
    after: declared(row),
  });
  // The reconciliation is worked out from the row just saved. The alerts are those of the
  // snapshot; the notice about an outdated month comes only with listUsage.
  return usageDto(row, findById(ctx, sgkEmployees, row.employeeId));
}
