/*
 * Reads and saves a company's monthly income and cost plan and sets it against what the company
 * pays its banks. For the view, bankPayments gathers the year's payments once and returns a
 * per-month sum plus a note on what was left out; each month then joins its plan record with that
 * sum, and totals and warnings are drawn from the finished months. Bank payments are derived on
 * every read and are not stored with the plan. Saving settles the cost fields and the month first,
 * then hands the record to saveGroupRecord.
 */
import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { gelirPlaniKaydet, IncomePlanView } from '#shared/contracts/kapanis/grup.ts';
import { monthEnd, monthKey } from '#shared/dates/months.ts';
import { monthSpan } from '#shared/dates/span.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  cashFlowTotal,
  monthlyCashFlow,
  monthWithoutCompany,
  planWarnings,
} from '#shared/kapanis/grup/income-plan.ts';
import { sumItems } from '#shared/money/bucket.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { isOfCompany } from '#shared/sirket/periods/company-months.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatTRY } from '#shared/text/display.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import { incomePlans } from '../../db/schema/index.ts';
import { latestRunsForCompanies } from '../../db/stores/analiz/analysis-runs.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { listIncomePlans } from '../../db/stores/kapanis/income-plans.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { loansWithoutPlan } from '../../oran/advanced/loans.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { type GroupRecord, saveGroupRecord } from './records.ts';

const PLAN: GroupRecord<typeof incomePlans> = {
  table: incomePlans,
  noun: 'Plan kaydı',
  // A plan concerns a single company, so that company is the only party named.
  parties: ({ companyId }) => [companyId],
};

/** What the latest analysed books owe to banks and lenders; none without any. */
function debtInBooks(db: Db, companyId: string): Decimal | null {
  const latest = latestRunsForCompanies(db, [companyId]).get(companyId);
  // No run, no snapshot and a debt of zero or less all end as null, so the caller need only test
  // for a value.
  const debt = latest && resultOf(latest.run).snapshot?.finansalBorc;
  return debt?.greaterThan(0) ? debt : null;
}

/**
 * A loan that was refinanced would count twice: of a closed one only what was paid counts, by its last day, of an archived
 * one nothing.
 */
function bankPayments(db: Db, companyId: string, year: number, today: string) {
  // Archived products are not requested, so their instalments find no entry here and are dropped
  // below.
  const products = new Map(
    listProducts(db, { companyIds: [companyId], statuses: ['aktif', 'kapali'] }).map((product) => [
      product.id,
      product,
    ]),
  );
  const due = listInstallments(db, { companyIds: [companyId] }).flatMap(
    ({ id, productId, seqNo, totalMinor, paidMinor, ...row }) => {
      const product = products.get(productId);
      // ISO dates sort as text in date order, so this takes the earlier of the due date and the
      // closing date. An instalment due 2026-09-15 on a loan closed 2026-05-10 counts in May; one
      // due in March stays in March.
      const [dueDate = row.dueDate] = [row.dueDate, product?.closedFrom ?? row.dueDate].sort();
      // An active loan counts the full instalment even if part of it is paid; a closed one counts
      // just the paid part, so its unpaid instalments become zero and fall out on the next line.
      const amount = fromMinor(product?.status === 'aktif' ? totalMinor : paidMinor);
      // The year is tested on the adjusted date, not the original one: an instalment due in
      // January 2027 on a loan closed in 2026 belongs to 2026.
      if (!product || amount.isZero() || !dueDate.startsWith(`${year}-`)) return [];
      return {
        month: dueDate.slice(0, 7),
        currency: product.currency,
        amount,
        estimated: false,
        unknown: undefined,
        source: src('taksit', id, `${product.productType} · taksit ${seqNo}`, {
          table: 'installments',
          date: dueDate,
          amount,
          doubt: product.doubt,
        }),
      };
    },
  );
  const window = { from: monthSpan(monthKey(year, 1)).from, to: monthEnd(monthKey(year, 12)) };
  // Loans without an instalment plan come from a separate reader, limited to the same calendar
  // year, and are reshaped below to match the instalment entries.
  const loans = loansWithoutPlan.get().reader(db, [companyId], today).payments(companyId, window);
  const planless = loans.map(({ id, label, currency, dueDate, principal, interest, unknown, doubt }) => {
    const amount = principal.plus(interest);
    return {
      month: dueDate.slice(0, 7),
      currency,
      amount,
      estimated: !interest.isZero(),
      unknown: unknown && `${label} ${unknown}`,
      source: src('kayit', id, label, { table: 'products', date: dueDate, amount, doubt }),
    };
  });
  // A payment with no amount has nothing to add to a month. If it also carries an unknown, it is
  // named in the note through unplaced instead; one with a partial amount stays here and takes its
  // unknown into its month.
  const placed = [...due, ...planless.filter(({ amount }) => !amount.isZero())];
  const lira = placed.filter(({ currency }) => currency === 'TRY');
  // Counts payments, not loans: a single foreign currency loan with twelve instalments in the year
  // gives 12.
  const foreign = placed.length - lira.length;
  // The books are consulted only when the company has no active or closed product at all. One
  // recorded product is enough to skip this, whatever its currency or amount.
  const unrecorded = products.size ? null : debtInBooks(db, companyId);
  const unplaced = planless.flatMap(({ amount, unknown }) => (amount.isZero() && unknown ? unknown : []));
  return {
    // Gaps enter the sum as zero items with an unknown, so they are reported without changing the
    // amount. Debt found only in the books adds such an item to every month, because nothing tells
    // which month it falls due.
    of: (month: string) =>
      sumItems([
        ...(unrecorded ? [{ amount: ZERO, unknown: 'bilançodaki kredilerin kaydı', sources: [] }] : []),
        ...lira
          .filter((one) => one.month === month)
          .flatMap(({ source, amount, estimated, unknown }) => [
            { amount, estimated, sources: [source] },
            ...(unknown ? [{ amount: ZERO, unknown, sources: [] }] : []),
          ]),
      ]),
    note: [
      foreign
        ? `Banka ödeme yükü TRY ödemelerden hesaplandı; ${foreign} dövizli ödeme kur çevrimi yapılmadığı için eklenmedi.`
        : `Banka ödeme yükü, ${MODULE_LABELS.banka} modülündeki TRY taksit planlarından ve taksitsiz kredilerin vadelerinden ay bazında hesaplandı.`,
      ...(unrecorded
        ? [
            `Bilançoda ${formatTRY(unrecorded)} mali borç var ama kredi kaydı yok; kredileri Ürün Bazlı Riskler ekranına girin.`,
          ]
        : []),
      ...(unplaced.length ? [`Girilmediği için eklenemeyenler: ${unplaced.join(', ')}.`] : []),
    ].join(' '),
  };
}

export function incomePlanView(db: Db, companyId: string, year: number, today: string): IncomePlanView {
  const { name } = requireCompany(db, companyId);
  const plans = listIncomePlans(db, { companyIds: [companyId], year });
  const payments = bankPayments(db, companyId, year, today);
  const years = companyYears(db, companyId);
  const months = monthsOfPeriod(String(year)).map((month, index) => {
    // Stored months run from 1 to 12 while the index starts at 0, so January is index 0 and month
    // 1.
    const plan = plans.find((one) => one.month === index + 1);
    const payment = payments.of(month);
    // A plan record is enough to treat the month as a normal one, even outside the company's
    // recorded years; otherwise a plan entered there would vanish from the view.
    return plan || isOfCompany(years, month)
      ? monthlyCashFlow(month, plan, payment)
      : monthWithoutCompany(month, payment);
  });
  const totals = {
    income: cashFlowTotal(months, 'income'),
    profit: cashFlowTotal(months, 'profit'),
    dibProfit: cashFlowTotal(months, 'dibProfit'),
    net: cashFlowTotal(months, 'net'),
  };
  // Warnings are worked out from the months as calculated, before the conversion for the wire.
  return {
    ...figuresToCappedDto({ months, totals }),
    year,
    warnings: planWarnings(months, name),
    plans,
    paymentNote: payments.note,
  };
}

export function saveIncomePlan(input: InputOf<typeof gelirPlaniKaydet>, ctx: HandlerContext) {
  const { id, companyId, costMode, dibCostMode } = input;
  // Only the cost form chosen by its mode is kept and the other is set to null, so switching from
  // percentage to amount leaves no old percentage beside the new amount.
  const costs = {
    costPct: costMode === 'yuzde' ? input.costPct : null,
    costMinor: costMode === 'tutar' ? input.costMinor : null,
    dibCostPct: dibCostMode === 'yuzde' ? input.dibCostPct : null,
    dibCostMinor: dibCostMode === 'tutar' ? input.dibCostMinor : null,
  };
  // Percentages are fractions: 0.65 passes, exactly 1 passes, and 65 is refused. A null from the
  // unchosen mode becomes 0 in Number and passes.
  for (const [field, label] of [
    ['costPct', 'Normal maliyet yüzdesi'],
    ['dibCostPct', 'DİB’li maliyet yüzdesi'],
  ] as const)
    if (Number(costs[field]) > 1)
      throw fieldError(field, `${label} %100’ü aşamaz; kesir olarak yazın (0,65 = %65).`);
  // On an edit the year and month come from the stored record and not from the input, so an edit
  // cannot move a plan onto another month. That is why the duplicate check below concerns new
  // records alone.
  const { year, month } = id ? requireOwned(ctx, incomePlans, { id, companyId }, PLAN.noun) : input;
  if (!id && listIncomePlans(ctx.db, { companyIds: [companyId], year }).some((plan) => plan.month === month))
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Bu ay için plan kaydı zaten var; ekranı yenileyip mevcut kaydı düzenleyin.',
    );
  // The order of the spread matters: the settled costs, year and month must come after the input
  // to replace its raw values.
  return saveGroupRecord(ctx, PLAN, { ...input, ...costs, year, month });
}
