/*
 * Answers two read requests on bank risk: a set of figures as they stand on one day, and a report
 * that spreads products over a run of months. Both narrow the data to the companies within the
 * caller's reach, hand it to the shared calculations, and turn the results into plain wire values.
 * The monthly path works currency by currency and adds a lira version where a rate allows it. Gaps
 * in the data or the rates travel as issues and warnings beside the figures.
 */
import { productsHeldOn } from '#shared/banka/kredi/scope.ts';
import { LIMIT_USAGE_BREACH_RATIO, LIMIT_USAGE_WARN_RATIO } from '#shared/banka/limit/thresholds.ts';
import type { Allocation } from '#shared/banka/risk/allocation.ts';
import { analyzeBankRisk } from '#shared/banka/risk/analysis.ts';
import { dependencyCard, flexibilityCard, foreignCard, serviceCard } from '#shared/banka/risk/cfo-cards.ts';
import {
  allocateProducts,
  buildMonthlyReport,
  type Converter,
  type MonthlyReport,
} from '#shared/banka/risk/monthly-report.ts';
import {
  type BankRiskAnalysis,
  bankRiskAnalysis,
  bankRiskMonthly,
  type MonthlyRisks,
} from '#shared/contracts/banka/risk.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import { liraConverter } from '#shared/kur/lira-value.ts';
import { orderedCurrencies } from '#shared/money/currency-order.ts';
import { ONE } from '#shared/money/decimal.ts';
import type { Issue } from '#shared/money/issue.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { loadRateTable } from '../../kur/rate-table.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { limitOwner, loadRiskData } from './risk-data.ts';

/**
 * Only these three parts of the handler context are needed, so the two computations can also be
 * called without a full one.
 */
type Reader = Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>;

export function registerAnalysisService(router: Router): void {
  router.handle(bankRiskAnalysis, computeBankRiskAnalysis, { aside: true });
  router.handle(bankRiskMonthly, computeMonthlyRisks, { aside: true });
}

/**
 * Only the first source of an issue is sent; an issue without sources gets null for both source
 * fields.
 */
const issueDto = ({
  code,
  severity,
  message,
  subjectId,
  bankId,
  companyId,
  sources: [source] = [],
}: Issue) => ({
  code,
  severity,
  message,
  subjectId: subjectId ?? null,
  bankId: bankId ?? null,
  companyId: companyId ?? null,
  sourceTable: source?.table ?? null,
  sourceId: source?.id ?? null,
});

/**
 * A scope that lists companies one by one still counts as complete if it covers all of them.
 */
const seesEveryCompany = ({ db, scope }: Reader) =>
  scope.all || listCompanies(db).every(({ id }) => scope.ids.has(id));

export function computeBankRiskAnalysis(
  input: InputOf<typeof bankRiskAnalysis>,
  ctx: Reader,
): BankRiskAnalysis {
  const { companyId, currency, asOf = localDateIso(ctx.nowDate) } = input;
  // Leaving out the company means the whole group, but a caller who can't see every company gets
  // only a part of it, and the data says so.
  const data = {
    ...loadRiskData(ctx.db, companyIdsInReach(ctx, companyId), asOf),
    companyId: limitOwner(ctx.db, companyId),
    isPartOfGroup: !companyId && !seesEveryCompany(ctx),
    currency,
    asOf,
  };
  const analysis = analyzeBankRisk(data);
  const { issues, findeks, ...figures } = analysis;
  // The banks are taken out of the totals because each needs its own conversion, without its
  // sources.
  const { banks, ...totals } = findeks;
  return {
    asOf,
    currency,
    limitCount: banks.filter(({ recorded }) => recorded).length,
    ...figuresToCappedDto(figures),
    findeks: {
      ...figuresToCappedDto(totals),
      banks: banks.map(({ sources: _, drawnSince: _drawn, ...bank }) => figuresToCappedDto(bank)),
    },
    thresholds: { warn: LIMIT_USAGE_WARN_RATIO.value, breach: LIMIT_USAGE_BREACH_RATIO.value },
    issues: issues.map(issueDto),
    cards: [
      flexibilityCard(analysis),
      dependencyCard(analysis),
      serviceCard(analysis),
      foreignCard(data, loadRateTable(ctx.db, asOf)),
    ],
  };
}

const tableDto = ({ groups, totals }: MonthlyReport) => figuresToCappedDto({ groups, totals });

/**
 * A product with nothing owed now and no lines needs no exchange rate, so it must not raise a
 * missing-rate warning.
 */
const carriesMoney = ({ current, lines }: Allocation) => current.greaterThan(0) || lines.length > 0;

export function computeMonthlyRisks(input: InputOf<typeof bankRiskMonthly>, ctx: Reader): MonthlyRisks {
  // The order matters here: the default of startMonth is worked out from asOf, which must be
  // settled first.
  const { companyId, bankId, asOf = localDateIso(ctx.nowDate), startMonth = monthOf(asOf) } = input;
  // The end month is included, hence the minus one: 12 months from 2025-01 end in 2025-12.
  const window = { startMonth, endMonth: addMonths(startMonth, input.months - 1) };
  const data = { ...loadRiskData(ctx.db, companyIdsInReach(ctx, companyId), asOf), ...window, bankId, asOf };
  const toLira = liraConverter(loadRateTable(ctx.db, asOf), asOf);
  // Zero is worth the same in any currency, so it is passed as lira and needs no rate. A currency
  // without money may lack one and still get its lira table.
  const converter: Converter = ({ product }, amount) =>
    toLira(amount, amount.isZero() ? 'TRY' : product.currency);

  const reports = orderedCurrencies(productsHeldOn(data, asOf).map((product) => product.currency)).map(
    (currency) => {
      const allocations = allocateProducts({ ...data, currency });
      // Converting one unit probes for a rate before any table is built.
      const missingRate = allocations.some(carriesMoney) && !toLira(ONE, currency).value;
      // Lira needs no second table, since its native one is already the equivalent.
      const converted = currency !== 'TRY' && !missingRate;
      return {
        currency,
        allocations,
        native: tableDto(buildMonthlyReport(allocations, window)),
        tryEquivalent: converted ? tableDto(buildMonthlyReport(allocations, window, converter)) : null,
        missingRate,
      };
    },
  );
  const issues = reports
    .flatMap(({ allocations }) => allocations.filter(({ reason }) => reason))
    .map(({ product, reason }) => ({
      productId: product.id,
      label: `${data.labeler.bank(product.bankId)} · ${product.productType}`,
      currency: product.currency,
      bankId: product.bankId,
      companyId: product.companyId,
      reason,
    }));
  const warnings = reports
    .filter(({ missingRate }) => missingRate)
    .map(
      ({ currency }) =>
        `${currency} için kur tablosunda kullanılabilir kur yok; TL karşılığı hesaplanmadı. Kur bekleniyor.`,
    );
  if (issues.length)
    warnings.push(
      `${issues.length} üründe vade, plan veya tutar bilgisi eksik; bu ürünler aylara dağıtılamadı veya eksik dağıtıldı.`,
    );
  // The allocations were needed for the issues above and don't belong in the answer.
  const currencies = reports.map(({ allocations: _, ...report }) => report);
  return { asOf, ...window, months: monthRange(startMonth, window.endMonth), currencies, issues, warnings };
}
