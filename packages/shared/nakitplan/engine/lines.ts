import { isPastDue, productLabel, productSource } from '../../banka/kredi/product.ts';
import { takenUpAs } from '../../banka/kredi/taken-up.ts';
import { payDayOf } from '../../dates/due-day.ts';
// An overdue payment still has to be made, so it moves to today. An overdue collection can't be counted on: it is
// left out and counted. Nothing after the plan's last day enters.

import type { Labeler } from '../../banka/kredi/labeler.ts';
import { type FinancingCostEntry, financingCostReport } from '../../banka/maliyet/financing-cost.ts';
import { addDays } from '../../dates/iso-date.ts';
import { monthEnd } from '../../dates/months.ts';
import { D, toMoney } from '../../money/decimal.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { chargesTaken } from '../../nakit/daily/charges-taken.ts';
import type { DuePayment } from '../../nakit/daily/due-payments.ts';
import { inCashScope } from '../../nakit/daily/scope.ts';
import { dueDescription } from '../../nakit/periods/maturity-calendar.ts';
import {
  chequeDuplicateIssues,
  duplicateIssues,
  findPossibleDuplicates,
} from '../../nakit/promises/promise-duplicates.ts';
import { isPromiseItem } from '../../nakit/promises/promise-pool.ts';
import { leavesGroup } from '../../nakit/promises/sister-money.ts';
import { isOpenCheque } from '../../nakit/records/cheques.ts';
import type { EngineCashflowItem, EngineCheque } from '../../nakit/records/engine-records.ts';
import { cashflowSource, cashflowTitle, chequeSource, chequeTitle } from '../../nakit/records/sources.ts';
import { type CashflowSource, isOpenCashflowItem } from '../../nakit/records/statuses.ts';
import { formatDateTR } from '../../text/dates.ts';
import { PLAN_BALANCE_ALERT_DAYS, PLAN_CATEGORY_DIRECTION, type PlanCategory } from '../plan.ts';
import type { CashPlanScenario, PlanLoan } from '../scenario.ts';
import type { CashPlanInput, PlanExclusions, PlanLine, PlanTaxDate } from './plan-input.ts';

interface Placing {
  asOf: string;
  endDate: string;
  labeler: Labeler;
  exclusions: PlanExclusions;
}

type LineFields = Omit<PlanLine, 'direction' | 'probability' | 'estimated' | 'originalDate'> &
  Partial<PlanLine>;

const lineWithin = ({ endDate }: Pick<Placing, 'endDate'>, fields: LineFields): PlanLine[] =>
  fields.date > endDate
    ? []
    : [
        {
          direction: PLAN_CATEGORY_DIRECTION[fields.category],
          probability: 'kesin',
          estimated: false,
          originalDate: fields.date,
          ...fields,
        },
      ];

function leftOut({ exclusions }: Pick<Placing, 'exclusions'>, why: keyof PlanExclusions): PlanLine[] {
  exclusions[why]++;
  return [];
}

const OVERDUE_MARK = ' (vadesi geçmiş)';

const MANUAL_PAYMENT_CATEGORY: Readonly<Partial<Record<CashflowSource, PlanCategory>>> = {
  manuel: 'manuel',
  vergi: 'vergi',
  diger: 'diger',
};

const dueLines = (placing: Placing, dueItems: readonly DuePayment[]): PlanLine[] =>
  dueItems.flatMap((item) => {
    const { dueDate, payDay, expectedDay: date, currency, companyId, sources } = item;
    if (!dueDate || !payDay || !date) return leftOut(placing, 'undatedPayments');
    const description = dueDescription(item, placing.labeler);
    const place: Pick<PlanLine, 'category' | 'label'> =
      payDay < placing.asOf
        ? { category: 'gecikmis', label: `Vadesi geçmiş: ${description}` }
        : { category: item.installmentId ? 'taksit' : 'urun_vade', label: description };
    return lineWithin(placing, {
      ...place,
      date,
      id: `odeme:${item.id}`,
      originalDate: dueDate,
      currency,
      companyId,
      sources,
      amount: item.amountKnown ? item.amount : null,
      ...(item.isInBalance && { note: 'Borç, hesabın bakiyesiyle açılışta sayılıyor.' }),
      ...(!item.amountKnown && { note: 'Ürün tutarı veya taksit planı girilmediği için tutar bilinmiyor.' }),
    });
  });

const paperCategory = ({ isNote, direction }: EngineCheque): PlanCategory => {
  if (!isNote) return `${direction}_cek`;
  return direction === 'yazilan' ? 'borc_senedi' : 'tahsilat';
};

const chequeLines = (placing: Placing, cheques: readonly EngineCheque[]): PlanLine[] =>
  cheques.flatMap((cheque) => {
    const { dueDate, payDay = payDayOf(dueDate), direction, currency, companyId } = cheque;
    if (cheque.owedToHolder)
      return lineWithin(placing, {
        id: `hamile:${cheque.id}`,
        originalDate: dueDate,
        currency,
        companyId,
        date: placing.asOf,
        category: 'gecikmis',
        amount: fromMinor(cheque.amountMinor),
        label: `${chequeTitle(cheque)} (ciro edildi, ödenmedi; hamiline borç)`,
        sources: [chequeSource(cheque)],
      });
    if (!isOpenCheque(cheque)) return [];
    const overdue = !cheque.payDay && isPastDue(dueDate, placing.asOf);
    if (overdue && direction === 'alinan') return leftOut(placing, 'overdueReceivedCheques');
    return lineWithin(placing, {
      id: `${cheque.isNote ? 'senet' : 'cek'}:${cheque.id}`,
      originalDate: dueDate,
      currency,
      companyId,
      date: overdue ? placing.asOf : payDay,
      category: overdue ? 'gecikmis' : paperCategory(cheque),
      amount: fromMinor(cheque.amountMinor),
      label: chequeTitle(cheque) + (overdue ? OVERDUE_MARK : ''),
      sources: [chequeSource(cheque)],
    });
  });

function categoryOf(item: EngineCashflowItem, overdue: boolean): PlanCategory {
  if (item.kind === 'tahsilat') return isPromiseItem(item) ? 'tahsilat_sozu' : 'tahsilat';
  return overdue ? 'gecikmis' : (MANUAL_PAYMENT_CATEGORY[item.source] ?? 'manuel');
}

function cashflowLines(
  placing: Placing,
  items: readonly EngineCashflowItem[],
  cheques: readonly EngineCheque[],
): PlanLine[] {
  const chequeIds = new Set<string | null>(cheques.map(({ id }) => id));
  return items.flatMap((item) => {
    const { dueDate, payDay, kind, currency, companyId } = item;
    // The cheque itself is the line.
    if (!isOpenCashflowItem(item) || (item.linkedTable === 'cheques' && chequeIds.has(item.linkedId)))
      return [];
    const dayHasGone = payDay < placing.asOf;
    const overdue = isPastDue(payDay, placing.asOf);
    if (overdue && kind === 'tahsilat')
      return leftOut(placing, isPromiseItem(item) ? 'overduePromises' : 'overdueCollections');
    return lineWithin(placing, {
      id: `kalem:${item.id}`,
      originalDate: dueDate,
      currency,
      companyId,
      date: dayHasGone ? placing.asOf : payDay,
      category: categoryOf(item, overdue),
      probability: kind === 'tahsilat' ? item.probability : 'kesin',
      amount: fromMinor(item.amountMinor),
      label: cashflowTitle(item) + (overdue ? OVERDUE_MARK : ''),
      sources: [cashflowSource(item, placing.labeler)],
    });
  });
}

/** Without an amount such a line leaves its week partial, which leads the user to plan the payment. */
const taxLines = (placing: Placing, dates: readonly PlanTaxDate[]): PlanLine[] =>
  dates
    .filter(({ dueDate }) => dueDate >= placing.asOf)
    .flatMap(({ id, dueDate, title, company }) =>
      lineWithin(placing, {
        id: ['vergi', id, dueDate, company?.id].filter(Boolean).join(':'),
        date: dueDate,
        currency: 'TRY',
        amount: company && fromMinor(company.amountMinor),
        label: title,
        companyId: company?.id ?? null,
        category: 'vergi_takvimi',
        sources: [src('kayit', id, `Vergi takvimi · ${title}`, { table: 'tax_calendar', date: dueDate })],
        note: company
          ? 'Tutar verilen beyannamedendir; ödemesi henüz planlanmadı.'
          : 'Vergi takviminde yalnız tarih vardır; tutarı manuel ödeme kalemi olarak girin.',
      }),
    );

/** The last day whose money the balances hold: at the bank itself, else anywhere. Where nobody entered one, nothing is missing. */
function balanceDays({ balances, asOf }: Pick<CashPlanInput, 'balances' | 'asOf'>) {
  const days = new Map<string, string>();
  for (const { companyId, currency, bankId, balanceDate } of balances)
    for (const key of [`${companyId}${currency}`, `${companyId}${currency}${bankId}`])
      if (balanceDate <= asOf && balanceDate > (days.get(key) ?? '')) days.set(key, balanceDate);
  return ({ companyId, currency, bankId }: FinancingCostEntry) =>
    days.get(`${companyId}${currency}${bankId}`) ?? days.get(`${companyId}${currency}`) ?? asOf;
}

function financingLines(
  placing: Placing,
  { products, earlierTerms, payments, companyId, balances, movements }: CashPlanInput,
  due: readonly PlanLine[],
): { lines: PlanLine[]; issues: Issue[] } {
  const { asOf, endDate, labeler } = placing;
  const thisMonth = asOf.slice(0, 7);
  const terms = {
    products,
    earlierTerms,
    payments,
    asOf,
    interestTiming: 'odenince',
    companyId,
    labeler,
  } as const;
  const dateOf = new Map(due.map(({ id, date }) => [id, date]));
  const lineOf = (
    { productId, category, month, dueDate, ...entry }: FinancingCostEntry,
    date: string,
    label = '',
  ) =>
    lineWithin(placing, {
      id: `faiz:${productId}:${category}:${dueDate ?? month}`,
      date,
      originalDate: dueDate ?? date,
      currency: entry.currency,
      amount: entry.amount,
      note: entry.note,
      estimated: true,
      category: 'faiz_komisyon',
      companyId: entry.companyId,
      label: `${category === 'interest' ? 'İşleyen faiz' : 'Komisyon'} tahmini · ${labeler.bank(entry.bankId)}${label}`,
      sources: entry.figure.sources,
    });
  const { entries, issues } = financingCostReport({
    ...terms,
    startMonth: thisMonth,
    endMonth: endDate.slice(0, 7),
  });
  const dayOf = ({ withPrincipal, productId, dueDate, month }: FinancingCostEntry) =>
    withPrincipal ? dateOf.get(`odeme:${productId}`) : (dueDate ?? monthEnd(month));
  const ofToday = entries.filter((entry) => dayOf(entry) === asOf);
  const gone = ofToday.length ? chargesTaken(ofToday, asOf, movements(), balances) : new Set();
  const coming = entries.flatMap((entry) => {
    const date = dayOf(entry);
    // What is paid with the loan itself goes with its payment.
    const isGone = !entry.withPrincipal && gone.has(entry);
    return date && date >= asOf && !isGone ? lineOf(entry, date) : [];
  });
  // Nobody books what a bank has taken by itself: until the next balance the opening still holds that money.
  const balanceDay = balanceDays({ balances, asOf });
  const lastKnown = addDays(asOf, -PLAN_BALANCE_ALERT_DAYS.value);
  const taken = financingCostReport({ ...terms, startMonth: lastKnown.slice(0, 7), endMonth: thisMonth });
  const sinceBalance = taken.entries.flatMap((entry) => {
    const { dueDate, withPrincipal, productId } = entry;
    const isTaken =
      dueDate !== null &&
      dueDate > balanceDay(entry) &&
      dueDate >= lastKnown &&
      (withPrincipal ? dueDate <= asOf && !dateOf.has(`odeme:${productId}`) : dueDate < asOf);
    return isTaken ? lineOf(entry, asOf, ' (son bakiyeden sonra)') : [];
  });
  return { lines: [...sinceBalance, ...coming], issues };
}

function loanLines(placing: Placing, loan: PlanLoan): PlanLine[] {
  const line = (part: string, category: PlanCategory, date: string, minor: bigint, what: string) => {
    if (date < placing.asOf) return leftOut(placing, 'pastLoanItems');
    const [id, amount] = [`kredi:${loan.id}:${part}`, fromMinor(minor)];
    return lineWithin(placing, {
      id,
      date,
      category,
      amount,
      currency: loan.currency,
      estimated: true,
      companyId: null,
      label: `${loan.label}: ${what}`,
      sources: [src('girdi', id, `Senaryo · ${loan.label}`, { date, amount })],
    });
  };
  return [
    ...line(
      'kullanim',
      'kredi_kullanimi',
      loan.startDate,
      loan.netProceedsMinor,
      'kredi kullanımı (peşin masraf düşülmüş)',
    ),
    ...loan.installments.flatMap(({ dueDate, amountMinor }, index) =>
      line(`taksit:${index + 1}`, 'kredi_taksidi', payDayOf(dueDate), amountMinor, `${index + 1}. taksit`),
    ),
  ];
}

/** A loan that was taken since it was tried stands in the records: added once more, its instalments would count twice. */
function scenarioLoan(
  placing: Placing,
  { products, scenario: { newLoan } }: Pick<CashPlanInput, 'products'> & { scenario: CashPlanScenario },
): { lines: PlanLine[]; issues: Issue[] } {
  const { asOf, labeler } = placing;
  const taken = newLoan && takenUpAs(newLoan, products, asOf);
  if (!taken) return { lines: newLoan ? loanLines(placing, newLoan) : [], issues: [] };
  return {
    lines: [],
    issues: [
      issue(
        'senaryo_kredisi_kullanildi',
        'uyari',
        `${newLoan.label}: kredi ${formatDateTR(taken.usedDate)} tarihinde kullanılmış (${productLabel(taken, labeler)}); taksitleri kayıtlardan geldiği için senaryodan ayrıca eklenmedi. Başka bir krediyse denemeyi yeni kullanım tarihiyle kaydedip seçin.`,
        { subjectId: taken.id, companyId: taken.companyId, sources: [productSource(taken, labeler)] },
      ),
    ],
  };
}

/** Delays and scales the collections; payments stay as they are. */
export function applyCollectionScenario(
  lines: readonly PlanLine[],
  { collectionDelayDays, collectionRate }: CashPlanScenario,
  endDate: string,
  exclusions: PlanExclusions,
): PlanLine[] {
  if (collectionDelayDays === 0 && D(collectionRate).equals(1)) return [...lines];
  return lines.flatMap((line) => {
    if (line.direction !== 'tahsilat') return line;
    const date = addDays(line.date, collectionDelayDays);
    if (date > endDate) return leftOut({ exclusions }, 'delayedBeyondHorizon');
    return {
      ...line,
      date,
      amount: line.amount && toMoney(line.amount.times(collectionRate)),
      estimated: true,
    };
  });
}

export interface CollectedLines {
  lines: PlanLine[];
  exclusions: PlanExclusions;
  issues: Issue[];
  taxItemCount: number;
  financingIncluded: boolean;
  /** Some of what was loaded is paid by one of the companies to another. */
  hasSisterMoney: boolean;
}

/** Every record that moves money within the plan, as one dated line. */
export function collectLines(
  input: CashPlanInput,
  endDate: string,
  scenario: CashPlanScenario,
  dueItems: readonly DuePayment[],
): CollectedLines {
  const { asOf, labeler, companyId, includeFinancing } = input;
  const exclusions = {
    overdueCollections: 0,
    overduePromises: 0,
    overdueReceivedCheques: 0,
    delayedBeyondHorizon: 0,
    pastLoanItems: 0,
    undatedPayments: 0,
  };
  const placing = { asOf, endDate, labeler, exclusions };
  const counts = (record: EngineCheque | EngineCashflowItem) =>
    leavesGroup(record) && inCashScope({ companyId }, record);
  const cheques = input.cheques.filter(counts);
  const items = input.cashflowItems.filter(counts);
  const taxes = taxLines(placing, input.taxCalendar);
  const due = dueLines(placing, dueItems);
  const financing = includeFinancing ? financingLines(placing, input, due) : { lines: [], issues: [] };
  const newLoan = scenarioLoan(placing, { ...input, scenario });
  const recorded = [
    ...due,
    ...chequeLines(placing, cheques),
    ...cashflowLines(placing, items, input.cheques),
    ...taxes,
    ...financing.lines,
  ];
  const parties = new Map(
    items.filter(isPromiseItem).map(({ linkedId, counterparty, title }) => [linkedId, counterparty ?? title]),
  );
  return {
    lines: [...applyCollectionScenario(recorded, scenario, endDate, exclusions), ...newLoan.lines],
    exclusions,
    issues: [
      ...duplicateIssues(findPossibleDuplicates(items, cheques), (id) => parties.get(id) ?? 'Cari'),
      ...chequeDuplicateIssues(items, cheques, asOf),
      ...input.promiseIssues,
      ...financing.issues,
      ...newLoan.issues,
    ],
    taxItemCount: taxes.filter(({ amount }) => !amount).length,
    financingIncluded: includeFinancing,
    hasSisterMoney: ![...input.cheques, ...input.cashflowItems].every(leavesGroup),
  };
}
