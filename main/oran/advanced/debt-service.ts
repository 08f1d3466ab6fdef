import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { ebitdaOf, extendedSources } from '#shared/analiz/snapshot/extended-snapshot.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { FX_LOOKBACK_DAYS } from '#shared/kur/fx-rate.ts';
import { toEngineFxRate } from '#shared/kur/rate-lookup.ts';
import { estimated, type Figure, missing } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import {
  buildDebtSchedule,
  type DebtSchedule,
  type ScheduleInstallment,
} from '#shared/oran/advanced/debt-schedule.ts';
import type { RatioResult } from '#shared/oran/evaluation/result.ts';
import { computeExtendedRatios } from '#shared/oran/library/library.ts';
import type { Db } from '../../db/connection.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { listFxRates } from '../../db/stores/kur/fx-rates.ts';
import type { HandlerContext } from '../../router/context.ts';
import { type AdvancedContext, loadAdvancedContext } from './context.ts';

export function bankaAccess({ modules }: SessionUser) {
  const allowed = modules.includes('banka');
  const reason = `${MODULE_LABELS.banka} modülü kullanıcınız için açık değil; borç servisi takvimi kredi taksit planlarından okunamadı.`;
  return { allowed, reason: allowed ? null : reason };
}

/** A loan that was refinanced would count twice: of a closed one only what was paid counts. */
function installmentsOf(db: Db, companyId: string): ScheduleInstallment[] {
  const bankNames = new Map(listBanks(db, { includeArchived: true }).map(({ id, name }) => [id, name]));
  const products = new Map(
    listProducts(db, { companyIds: [companyId], statuses: ['aktif', 'kapali'] }).map((one) => [one.id, one]),
  );
  const amountOf = (minor: number | null) => (minor === null ? null : fromMinor(minor));
  return listInstallments(db, { companyIds: [companyId] }).flatMap(({ id, seqNo, dueDate, ...row }) => {
    const product = products.get(row.productId);
    if (!product) return [];
    const { bankId, productType, contractNo, currency, status } = product;
    const dueMinor = status === 'aktif' ? row.totalMinor : row.paidMinor;
    if (!dueMinor) return [];
    // Which part of an instalment a smaller payment covered isn't known.
    const partOf = (minor: number | null) => amountOf(dueMinor === row.totalMinor ? minor : null);
    return {
      ...{ id, seqNo, dueDate, currency },
      productLabel: `${bankNames.get(bankId) ?? 'Banka'} · ${productType}${contractNo ? ` (${contractNo})` : ''}`,
      total: fromMinor(dueMinor),
      principal: partOf(row.principalMinor),
      interest: partOf(row.interestMinor),
    };
  });
}

export function ebitdaFigure({ current }: AdvancedContext): Figure {
  const ebitda = ebitdaOf(current);
  return ebitda
    ? estimated(
        ebitda,
        extendedSources(current, ['operatingProfit']),
        'FAVÖK = faaliyet kârı + amortisman (tahmini).',
        'para',
      )
    : missing(
        'FAVÖK için faaliyet kârı ve dönem amortismanı gerekir (açılış bilançosu: önceki yıl sonu mizanı).',
        [],
        ['FAVÖK'],
        'para',
      );
}

export function debtScheduleFor(ctx: HandlerContext, context: AdvancedContext): DebtSchedule {
  const { periodEndDate: asOf, interimMonths, companyId } = context.summary;
  const access = bankaAccess(ctx.requireUser());
  const installments = access.allowed ? installmentsOf(ctx.db, companyId) : [];
  const lastDays = { from: addDays(asOf, -FX_LOOKBACK_DAYS.value), to: asOf };
  const rates = [...new Set(installments.map(({ currency }) => currency))].flatMap((currency) =>
    listFxRates(ctx.db, { currency, ...lastDays }).map(toEngineFxRate),
  );
  return buildDebtSchedule({
    ...{ asOf, installments, rates, access },
    windowMonths: interimMonths,
    ebitda: ebitdaFigure(context),
    financialDebt: context.current.base.finansalBorc,
  });
}

/** A part of the instalments would flatter their coverage, so it gives none. */
export const debtServiceOf = ({ windowTotal: { value, status, sources } }: DebtSchedule) =>
  value && status !== 'kismi' ? { value, sources } : null;

/** The extended ratios of a run. */
export function extendedRatiosOf(context: AdvancedContext, schedule: DebtSchedule): RatioResult[] {
  const { note } = schedule.windowTotal;
  const debtService = debtServiceOf(schedule);
  return computeExtendedRatios({ ...context, debtService }).map((ratio) =>
    ratio.code === 'DSCR' && !debtService && note
      ? { ...ratio, figure: { ...ratio.figure, note: `${ratio.figure.note} ${note}` } }
      : ratio,
  );
}

/** A run with its debt service and the ratios that follow from both. */
export function loadExtended(ctx: HandlerContext, runId: string) {
  const context = loadAdvancedContext(ctx, runId);
  const schedule = debtScheduleFor(ctx, context);
  return { context, schedule, extended: extendedRatiosOf(context, schedule) };
}
export type ExtendedRun = ReturnType<typeof loadExtended>;
