// The eight amounts of a file, from the budget to the bank account. None stands in for another.
import type { Figure } from '../../money/figure.ts';
import { minorToDecimal, sumMinor } from '../../money/minor.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { valueKey } from '../../text/folding.ts';
import { totalFigure } from '../dosya/claim-amounts.ts';
import { advanceBalanceMinor, refundedMinor } from '../dosya/payments.ts';
import { acceptedBudget, type BudgetLine, currentBudget } from './budget.ts';
import type { TkdPaymentDirection, TkdPaymentState, TkdReviewOutcome } from './codes.ts';

export const TKD_AMOUNT_KINDS = [
  'butcelenen',
  'kurul_kabul',
  'harcanan',
  'odenen',
  'inceleme_kabul',
  'denetim_kabul',
  'hak_edilen',
  'tahsil_edilen',
] as const;
export type TkdAmountKind = (typeof TKD_AMOUNT_KINDS)[number];

/** The records from which an amount is added up. */
const RECORDS_OF: Readonly<Partial<Record<TkdAmountKind, keyof NonNullable<FileRecords['doubts']>>>> = {
  harcanan: 'lines',
  odenen: 'lines',
  inceleme_kabul: 'lines',
  denetim_kabul: 'lines',
  hak_edilen: 'claims',
  tahsil_edilen: 'payments',
};

interface Text {
  label: string;
  meaning: string;
  /** Why there is no amount: no record at all, or none with an amount. */
  empty: string;
  unknown: string;
}

const TEXTS: Readonly<Record<TkdAmountKind, Text>> = {
  butcelenen: {
    label: 'Bütçelenen',
    meaning: 'Başvuruda ya da son revizyonda istenen bütçe',
    empty: 'Bütçe satırı girilmemiş.',
    unknown: 'Bütçe satırlarında bütçelenen tutar yok.',
  },
  kurul_kabul: {
    label: 'Kurulca kabul edilen',
    meaning: 'Kurulun son kararında kabul ettiği bütçe',
    empty: 'Bütçe satırı girilmemiş.',
    unknown: 'Kurulun kabul ettiği tutarlar girilmemiş.',
  },
  harcanan: {
    label: 'Harcanan',
    meaning: 'Destek taleplerine yazılan giderler',
    empty: 'Destek talebinde gider satırı yok.',
    unknown: 'Gider satırlarının tutarı girilmemiş.',
  },
  odenen: {
    label: 'Ödenen gider',
    meaning: 'Bu giderlerden şirketin ödedikleri',
    empty: 'Destek talebinde gider satırı yok.',
    unknown: 'Giderlerin ödenen tutarı girilmemiş.',
  },
  inceleme_kabul: {
    label: 'İncelemede kabul edilen',
    meaning: 'Kurumun dönem incelemesinde kabul ettiği giderler',
    empty: 'Destek talebinde gider satırı yok.',
    unknown: 'İnceleme sonucu girilmemiş.',
  },
  denetim_kabul: {
    label: 'Denetimde kabul edilen',
    meaning: 'Mali denetimden geçen giderler',
    empty: 'Destek talebinde gider satırı yok.',
    unknown: 'Denetim sonucu girilmemiş.',
  },
  hak_edilen: {
    label: 'Hak edilen destek',
    meaning: 'Karar yazılarında verilen destek',
    empty: 'Destek talebi yok.',
    unknown: 'Karar yazısındaki tutarlar girilmemiş.',
  },
  tahsil_edilen: {
    label: 'Tahsil edilen',
    meaning: 'Hesaba giren para; mahsuplar tahsilat değildir',
    empty: 'Gerçekleşmiş para girişi yok.',
    unknown: 'Gerçekleşen ödemelerin tutarı girilmemiş.',
  },
};

export interface ClaimedExpense {
  /** The project's expense record. */
  expenseId: string | null;
  expenseClass: string;
  amountMinor: number | null;
  paidMinor: number | null;
  currency?: string | null;
  reviewOutcome: TkdReviewOutcome | null;
  reviewedOkMinor: number | null;
  rejectedMinor: number | null;
  auditOkMinor: number | null;
}

/** What is owed in foreign money comes to another amount in lira on the day it is paid. */
export const isForeign = ({ currency }: Pick<ClaimedExpense, 'currency'>): boolean =>
  Boolean(currency) && currency !== 'TRY';

/** What a line still asks for or has been given: what was refused uses up nothing and may be claimed again. */
export function askedMinor(
  line: Omit<ClaimedExpense, 'expenseId' | 'expenseClass' | 'paidMinor' | 'currency'>,
): number {
  const { amountMinor, reviewOutcome, reviewedOkMinor, rejectedMinor, auditOkMinor } = line;
  if (reviewOutcome === 'ret') return 0;
  const amount = amountMinor ?? 0;
  const reviewed =
    reviewOutcome === 'kismi_kabul' && rejectedMinor === null
      ? (reviewedOkMinor ?? amount)
      : amount - (rejectedMinor ?? 0);
  return Math.max(0, Math.min(amount, reviewed, auditOkMinor ?? amount));
}

export interface FileRecords {
  /** The most that the project may be granted. */
  capMinor: number | null;
  budget: readonly BudgetLine[];
  claims: readonly { entitledMinor: number | null }[];
  lines: readonly ClaimedExpense[];
  /** What the record of an expense says. */
  recordedMinor: (expenseId: string) => number | null;
  payments: readonly {
    direction: TkdPaymentDirection;
    state: TkdPaymentState;
    kind: string;
    amountMinor: number | null;
  }[];
  /** What was perhaps entered twice among them. */
  doubts?: Readonly<Partial<Record<'claims' | 'lines' | 'payments', string | undefined>>>;
}

export interface TkdAmountRow {
  kind: TkdAmountKind;
  label: string;
  meaning: string;
  figure: Figure;
}

export interface TkdAmounts {
  rows: TkdAmountRow[];
  /** Paid back to the institution; none when nothing was. */
  refundedMinor: number | null;
  warnings: string[];
}

/** Of what was refused, nothing is accepted, written down or not. */
const accepted = ({ reviewOutcome }: ClaimedExpense, amount: number | null) =>
  reviewOutcome === 'ret' ? (amount ?? 0) : amount;

function overspentClasses({ budget, lines }: FileRecords): string[] {
  const spent = Map.groupBy(lines, ({ expenseClass }) => valueKey(expenseClass));
  return acceptedBudget(budget).flatMap(({ expenseClass, boardAcceptedMinor }) => {
    const claimed = sumMinor((spent.get(valueKey(expenseClass)) ?? []).map(askedMinor));
    return boardAcceptedMinor !== null && claimed > BigInt(boardAcceptedMinor)
      ? `${expenseClass}: talep edilen gider ${formatMoneyMinor(claimed)}, kurulun kabul ettiği bütçe ${formatMoneyMinor(boardAcceptedMinor)}. Aşan kısım desteklenmez; gerekirse revizyon isteyin.`
      : [];
  });
}

/** An expense that was refused and is claimed again was spent once. */
function spentAmounts(
  { lines, recordedMinor }: FileRecords,
  amountOf: (line: ClaimedExpense) => number | null,
): (number | null)[] {
  const total = (some: readonly ClaimedExpense[]) =>
    some.reduce((sum, line) => sum + (amountOf(line) ?? 0), 0);
  return [...Map.groupBy(lines, ({ expenseId }) => expenseId)].flatMap(([expenseId, ofExpense]) => {
    const amounts = ofExpense.map(amountOf);
    const recorded = expenseId === null || amounts.includes(null) ? null : recordedMinor(expenseId);
    if (recorded === null) return amounts;
    const asked = ofExpense.filter((line) => askedMinor(line) > 0);
    return Math.min(total(ofExpense), Math.max(recorded, total(asked)));
  });
}

function overCap({ capMinor, claims }: FileRecords): string | null {
  const granted = sumMinor(claims.map(({ entitledMinor }) => entitledMinor));
  return capMinor !== null && granted > BigInt(capMinor)
    ? `Karar yazılarında verilen destek toplam ${formatMoneyMinor(granted)}; projenin tavanı ${formatMoneyMinor(capMinor)}. ${formatMoneyMinor(granted - BigInt(capMinor))} tavanı aşıyor; tutarları karar yazılarından kontrol edin.`
    : null;
}

/** Pairs of which the second can't be more than the first. */
const ORDER: readonly [TkdAmountKind, TkdAmountKind, string][] = [
  ['harcanan', 'odenen', 'Ödenen gider harcanandan fazla görünüyor; satırları kontrol edin.'],
  ['harcanan', 'inceleme_kabul', 'İncelemede kabul edilen tutar harcanandan fazla görünüyor.'],
  [
    'inceleme_kabul',
    'denetim_kabul',
    'Denetimde kabul edilen tutar incelemede kabul edilenden fazla görünüyor.',
  ],
  [
    'inceleme_kabul',
    'hak_edilen',
    'Hak edilen destek kabul edilen giderden fazla görünüyor; destek gideri aşamaz.',
  ],
  [
    'hak_edilen',
    'tahsil_edilen',
    'Tahsil edilen tutar hak edilenden fazla ve fark mahsup edilmemiş avanstan büyük; karar yazılarını ve ödemeleri kontrol edin.',
  ],
];

/**
 * By how much the second of a pair may be more: advances come before what they are set off against, refunds went back, and
 * a rate has risen until the payment.
 */
function explainedMinor(smaller: TkdAmountKind, { payments, lines }: FileRecords): number {
  if (smaller === 'tahsil_edilen')
    return Math.max(advanceBalanceMinor(payments) ?? 0, refundedMinor(payments));
  return smaller === 'odenen'
    ? lines
        .filter(isForeign)
        .reduce(
          (sum, { paidMinor, amountMinor }) => sum + Math.max(0, (paidMinor ?? 0) - (amountMinor ?? 0)),
          0,
        )
    : 0;
}

export function tkdAmounts(records: FileRecords): TkdAmounts {
  const { claims, lines, payments } = records;
  const budget = currentBudget(records.budget);
  const realised = payments.filter(({ state }) => state === 'gerceklesti');
  const values: Readonly<Record<TkdAmountKind, readonly (number | null)[]>> = {
    butcelenen: budget.map(({ budgetedMinor }) => budgetedMinor),
    kurul_kabul: acceptedBudget(records.budget).map(({ boardAcceptedMinor }) => boardAcceptedMinor),
    harcanan: spentAmounts(records, ({ amountMinor }) => amountMinor),
    odenen: spentAmounts(records, ({ paidMinor }) => paidMinor),
    inceleme_kabul: lines.map((line) => accepted(line, line.reviewedOkMinor)),
    denetim_kabul: lines.map((line) => accepted(line, line.auditOkMinor)),
    hak_edilen: claims.map(({ entitledMinor }) => entitledMinor),
    tahsil_edilen: realised
      .filter(({ direction }) => direction === 'giris')
      .map(({ amountMinor }) => amountMinor),
  };
  const rows = TKD_AMOUNT_KINDS.map((kind): TkdAmountRow => {
    const { label, meaning, empty, unknown } = TEXTS[kind];
    const from = RECORDS_OF[kind];
    const doubt = from && records.doubts?.[from];
    return { kind, label, meaning, figure: totalFigure(values[kind], label, kind, empty, unknown, doubt) };
  });
  const figureOf = (kind: TkdAmountKind) => rows.find((row) => row.kind === kind)?.figure;
  const disordered = ORDER.flatMap(([larger, smaller, warning]) => {
    const [most, amount] = [figureOf(larger), figureOf(smaller)];
    // A part of a sum proves nothing against a whole one.
    const allowed =
      most?.status === 'kesin' && most.value?.plus(minorToDecimal(explainedMinor(smaller, records)));
    return allowed && amount?.value?.gt(allowed) ? warning : [];
  });
  return {
    rows,
    refundedMinor: realised.some(({ kind }) => kind === 'iade') ? refundedMinor(payments) : null,
    warnings: [overCap(records) ?? [], overspentClasses(records), disordered].flat(),
  };
}
