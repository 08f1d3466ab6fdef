// What the rules of the scan read: the accounts, the totals and the legal values.

import { digitKey, extractMainAccountCode } from '#shared/analiz/accounts/account-code.ts';
import { dayRatioBasesInSteps } from '#shared/analiz/snapshot/day-bases.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { balanceSheetInSteps } from '#shared/analiz/tablolar/balance/build.ts';
import { sectionTotal } from '#shared/analiz/tablolar/balance/read.ts';
import { type AccountCharacter, accountCharacter } from '#shared/analiz/tablolar/chart/character.ts';
import { salesAndCostOfSales } from '#shared/analiz/tablolar/income/build.ts';
import type { UncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { hasTurnovers, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { type ParameterSet, parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { periodDaysOf } from '#shared/sirket/periods/period-length.ts';
import type { DayBalances, YearLedger } from '#shared/vergi/adat/year.ts';
import { affiliateLoans, partnerInterestOf } from '../../kapanis/items/partners.ts';

export interface ScanLine {
  code: string;
  name: string;
  mainCode: string | null;
  klass: string;
  group: string;
  character: AccountCharacter | null;
  debitBalance: Decimal;
  creditBalance: Decimal;
  /** Above zero for a debit balance. */
  net: Decimal;
  debitTotal: Decimal | null;
  creditTotal: Decimal | null;
  ids: string[];
  rowNos: number[];
}

export interface ScanInput {
  lines: readonly ParsedMizanLine[];
  previousLines: readonly ParsedMizanLine[] | null;
  previousLabel: string | null;
  /** Debit less credit of each main account in the books' own opening; empty when they don't tell it. */
  opening?: ReadonlyMap<string, Decimal>;
  parameters: ParameterSet;
  asOf: string;
  /** The day of the tax laws' values, where the fiscal year ends in another calendar year. */
  taxDay?: string;
  months: number;
  /** The period ends its fiscal year, however few months that has. */
  closesYear: boolean;
  complianceResults: readonly { code: string; status: string; resultText: string }[];
  companyType?: string;
  /** What moved on the partners' accounts since the fiscal year began. */
  partnerYear?: YearLedger | null;
  /** With what those accounts stood when earlier periods of the fiscal year closed. */
  earlierBalances?: readonly DayBalances[];
  /** What was sold in the last months whose cost isn't booked yet. */
  uncosted?: UncostedSales | null;
  /** Accounts of other receivables that another company of the group owes, whatever they are called. */
  sisterAccounts?: readonly string[] | undefined;
  /** The trial balance holds only what has moved in its own days. */
  lacksOpening?: boolean;
  /** The books were begun amid the year, perhaps with the sums of its earlier months. */
  mayLackFirstMonths?: boolean;
  /** The user says that the balance of 368 is overdue. */
  overdue368: boolean;
}

function emptyLine(code: string): ScanLine {
  const digits = /^\d*/.exec(code)?.[0] ?? '';
  const mainCode = extractMainAccountCode(code) ?? null;
  return {
    code,
    name: '',
    mainCode,
    klass: digits.slice(0, 1),
    group: digits.length > 1 ? digits.slice(0, 2) : '',
    character: mainCode === null ? null : accountCharacter(mainCode),
    debitBalance: ZERO,
    creditBalance: ZERO,
    net: ZERO,
    debitTotal: null,
    creditTotal: null,
    ids: [],
    rowNos: [],
  };
}

/** One line for each code, in the order of their first appearance. */
export function* toScanLines(inputs: readonly ParsedMizanLine[]): Steps<Map<string, ScanLine>> {
  const lines = new Map<string, ScanLine>();
  yield* forEachInSteps(inputs, (input) => {
    const code = input.accountCode.trim();
    const line = lines.get(code) ?? emptyLine(code);
    lines.set(code, line);
    line.name ||= input.accountName.trim();
    line.debitBalance = line.debitBalance.plus(input.debitBalance);
    line.creditBalance = line.creditBalance.plus(input.creditBalance);
    line.net = line.debitBalance.minus(line.creditBalance);
    if (input.debitTotal) line.debitTotal = input.debitTotal.plus(line.debitTotal ?? 0);
    if (input.creditTotal) line.creditTotal = input.creditTotal.plus(line.creditTotal ?? 0);
    if (input.id) line.ids.push(input.id);
    line.rowNos.push(input.rowNo);
  });
  return lines;
}

const EXPENSE_GROUPS = ['62', '63', '65', '66', '68'];

/** The reflection accounts of class 7 take out again what class 6 has taken over. */
const isExpense = ({ klass, group, character }: ScanLine) =>
  klass === '7' || (character === 'borc' && EXPENSE_GROUPS.includes(group));

export function computeTotals(lines: readonly ScanLine[], sheet: BalanceSheet) {
  const netOf = (belongs: (line: ScanLine) => boolean) =>
    sumOf(
      lines.filter((line) => line.mainCode && belongs(line)),
      ({ net }) => net,
    );
  const positive = (amount: Decimal) => (amount.gt(0) ? toMoney(amount) : null);
  return {
    aktif: sheet.totalAssets,
    ozkaynak: sectionTotal(sheet, 'OZKAYNAK'),
    kvyk: sectionTotal(sheet, 'KVYK'),
    expenseTotal: positive(netOf(isExpense)),
    grossSales: positive(netOf(({ group }) => group === '60').neg()),
    costOfSales: positive(netOf(({ group }) => group === '62')),
  };
}

export const HESAPRISK_PARAMETRE_KODLARI = {
  ortuluSermayeKati: 'ORTULU_SERMAYE_KATI',
  tcmbAvans: 'TCMB_AVANS_FAIZ_YILLIK',
} as const;
export const HESAPRISK_KDV_PARAMETRELERI = {
  genel: 'KDV_ORANI_GENEL',
  indirimli: ['KDV_ORANI_LISTE_1', 'KDV_ORANI_LISTE_2'],
} as const;
export const HESAPRISK_TTK376_PARAMETRELERI = {
  yari: 'TTK376_YARI_ESIK',
  ucteIki: 'TTK376_UCTEIKI_ESIK',
} as const;

export function paramOf(set: ParameterSet, code: string, asOf: string) {
  const version = resolveParameter(set, code, asOf);
  const value = parameterDecimal(version);
  return version && value && { code, value, status: version.status, validFrom: version.validFrom };
}

export function resolveParams(set: ParameterSet, asOf: string, taxDay = asOf) {
  const of = (code: string) => paramOf(set, code, asOf);
  return {
    ortuluSermayeKati: paramOf(set, HESAPRISK_PARAMETRE_KODLARI.ortuluSermayeKati, taxDay),
    tcmbAvans: of(HESAPRISK_PARAMETRE_KODLARI.tcmbAvans),
    kdvGenel: of(HESAPRISK_KDV_PARAMETRELERI.genel),
    kdvIndirimli: HESAPRISK_KDV_PARAMETRELERI.indirimli.flatMap((code) => of(code) ?? []),
    ttkYari: of(HESAPRISK_TTK376_PARAMETRELERI.yari),
    ttkUcteIki: of(HESAPRISK_TTK376_PARAMETRELERI.ucteIki),
  };
}

/** The bases of the ratio views, so that a rule and its ratio show the same days. */
function* dayRatioBasisOf({ lines, uncosted }: ScanInput) {
  const { receivables, inventory, payables } = yield* dayRatioBasesInSteps(lines);
  yield;
  return {
    receivables: receivables.value,
    inventory: inventory.value,
    payables: payables.value,
    ...salesAndCostOfSales(lines),
    ...(uncosted && { costOfSales: ZERO }),
  };
}

/** Finds an account of the previous period: programs part the codes of one year by points, those of the next by blanks. */
function* finderOf(lines: ReadonlyMap<string, ScanLine>): Steps<(code: string) => ScanLine | undefined> {
  const byDigits = new Map<string, ScanLine | null>();
  yield* forEachInSteps(lines.values(), (line) => {
    const key = digitKey(line.code);
    byDigits.set(key, byDigits.has(key) ? null : line);
  });
  return (code) => lines.get(code) ?? byDigits.get(digitKey(code)) ?? undefined;
}

export function* scanContextOf(input: ScanInput) {
  const { overdue368, previousLabel, months, closesYear, companyType } = input;
  const lines = [...(yield* toScanLines(input.lines)).values()];
  const previousOf = input.previousLines && (yield* finderOf(yield* toScanLines(input.previousLines)));
  const sheet = yield* balanceSheetInSteps(input.lines);
  yield;
  const totals = computeTotals(lines, sheet);
  yield;
  return {
    lines,
    totals,
    previousOf,
    previousLabel,
    opening: input.opening?.size ? input.opening : null,
    overdue368,
    lacksOpening: input.lacksOpening ?? false,
    mayLackFirstMonths: input.mayLackFirstMonths ?? false,
    months,
    closesYear,
    companyType,
    partnerInterest: partnerInterestOf({
      lines: input.lines,
      parameters: input.parameters,
      period: { months, endDate: input.asOf },
      ledger: input.partnerYear,
      earlierBalances: input.earlierBalances,
    }),
    affiliateLoans: affiliateLoans(input),
    sisterAccounts: new Set(input.sisterAccounts?.map((code) => code.trim())),
    dayBasis: yield* dayRatioBasisOf(input),
    params: resolveParams(input.parameters, input.asOf, input.taxDay),
    compliance: new Map(input.complianceResults.map((result) => [result.code, result])),
    periodDays: periodDaysOf(months),
    hasMovementTotals: hasTurnovers(input.lines),
  };
}

export type ScanContext = ReturnType<typeof scanContextOf> extends Steps<infer Context> ? Context : never;
