// What the tax tools may take over from a company's analysis, each value with its sources.

import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { isForeignCurrencyAccount } from '#shared/analiz/accounts/account-currencies.ts';
import { CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import { FINISHED_WORK_ACCOUNTS, finishedWorkProfit, WORK_ACCOUNTS } from '#shared/analiz/long-term-work.ts';
import { SIRKET_ANALIZ_YOK_NEDENI } from '#shared/analiz/no-run-reason.ts';
import {
  earlierResultBeside,
  earlierResultOn,
  earnedOtherwise,
} from '#shared/analiz/tablolar/balance/earlier-result.ts';
import { isResultMoved } from '#shared/analiz/tablolar/balance/result-moved.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import { isBalancingLine } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import { parentCodes } from '#shared/belge/taninma/mizan/leaf-selection.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { monthOf } from '#shared/dates/months.ts';
import { combineSum } from '#shared/money/combine.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { estimated, type Figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type Basis, outdatedBy, settledFigure } from '#shared/money/settled.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import type { RunChoice } from '#shared/rapor/params.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import {
  type CostLine,
  costsBeforeClosing,
  costsWithoutIncome,
  earnedBeforeClosing,
} from '#shared/vergi/closed-costs.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import {
  isMemoKkeg,
  isOfEarlierYear,
  KKEG_ACCOUNT,
  notDeductibleGroups,
  PROVISION_ACCOUNTS,
} from '#shared/vergi/kkeg.ts';
import { cappedSources, fromFigureDto } from '#shared/wire/figure-dto.ts';
import { openingForRunInSteps } from '../../analiz/context/related-lines.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { snapshotValue } from '../../analiz/views/snapshot-figures.ts';
import { storedLines } from '../../analiz/views/stored-lines.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { completedRunRef, latestRunForPeriod, latestRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import {
  forLinesInSteps,
  type LineFigures,
  linesWithMovements,
} from '../../db/stores/analiz/trial-balance-steps.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { finishedByVouchers } from '../../db/stores/belge/finished-works.ts';
import { currencyDoubtOf } from '../../db/stores/belge/journal-opening.ts';
import { reflectedCosts } from '../../db/stores/belge/reflected-costs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { calistirmaCoz } from '../../rapor/definitions/run-choice.ts';
import { carriedMemos } from './opened-memos.ts';

export const VERGI_ONERI_HESAPLARI = defined(
  {
    geciciVergi: { donemKari: ['690'], kkeg: KKEG_ACCOUNT, vergiKarsiligi: '691' },
    reeskont: { alacak: ['121', '221'], borc: ['321', '421'] },
    transferFiyat: [...new Set(Object.values(CURRENT_ACCOUNTS).flat())],
  },
  'MSUGT Tekdüzen Hesap Planı; KKEG çoğunlukla 689 hesabında ya da nazım hesaplarda izlenir.',
  '1994-01-01',
);

export const DONEM_KARI_KODU = 'GT.DONEM_KARI';

/** A run that a newer one of its period has replaced is never read, though the window may still hold its id. */
function chosenRun(db: Db, companyId: string, choice: RunChoice) {
  const found = calistirmaCoz(db, companyId, choice);
  if (!found.ok || (choice.runId && latestRunForPeriod(db, companyId, found.period.id)?.id !== found.run.id))
    return null;
  return found;
}

/** Why the company, or its period, has no run to read. */
export function calistirmaNedeni(db: Db, companyId: string, periodId: string | null): string | null {
  const found = calistirmaCoz(db, companyId, { periodId });
  return found.ok ? null : found.yok.neden || SIRKET_ANALIZ_YOK_NEDENI;
}

const known = (figure: Figure | undefined): Figure | null => (figure?.value ? figure : null);

export const profitOf = (db: Db, runId: string): Figure | null => {
  const lines = storedLines(db, runId, 'gelir_tablosu');
  const profit = lines?.find(({ itemCode }) => itemCode === DONEM_KARI_KODU);
  return known(profit && fromFigureDto(profit.figure));
};

/** The other tools start from balances of the trial balance. */
const KARDAN_BASLAYANLAR: readonly string[] = ['kurumlar', 'geciciVergi', 'indirimliKv'];
export const HESABI_YENILE = 'Hesabı açıp güncel tutarlarla yeniden kaydedin.';

/**
 * Why what an earlier build took from an analysis no longer stands: other books have replaced its own. What it took
 * wasn't kept, so that the whole trial balance is compared.
 */
export function outdatedRun(
  db: Db,
  { companyId, kind }: { companyId: string; kind: string },
  what: string,
  runId: string,
): string | null {
  const run = completedRunRef(db, runId);
  if (!run) return `${what} artık geçerli olmayan bir analize dayanıyor. ${HESABI_YENILE}`;
  const latest = latestRunRef(db, companyId, run.periodId);
  if (!latest || latest.id === run.id) return null;
  // Closed books don't tell the profit any more.
  if (KARDAN_BASLAYANLAR.includes(kind) && !profitOf(db, latest.id)) return null;
  const basisOf = ({ id, trialBalanceId }: typeof run): Basis =>
    KARDAN_BASLAYANLAR.includes(kind)
      ? { 'vergi öncesi dönem kârı': formatTRY(profitOf(db, id)?.value ?? null) }
      : {
          'mizan toplamı': formatMoneyMinor(findById({ db }, trialBalances, trialBalanceId)?.totalDebitMinor),
        };
  return outdatedBy(what, basisOf(run), basisOf(latest), HESABI_YENILE);
}

export function analizDegerleri(
  db: Db,
  companyId: string,
  runId: string | null,
  periodId: string | null = null,
) {
  const found = chosenRun(db, companyId, { runId, periodId });
  if (!found) return null;
  const { run, period } = found;
  const { snapshot } = resultOf(run);
  // Books that began without their balances tell neither debts nor equity.
  const balanceOf = (key: Parameters<typeof snapshotValue>[1]) =>
    snapshot?.open?.balances ? null : known(snapshotValue(snapshot, key));
  const [short, long] = [balanceOf('kvyk'), balanceOf('uvyk')];
  const doubt = outdatedByBooks(db, run) ?? currencyDoubtOf(db, { companyId, id: run.trialBalanceId });
  const asRead = (figure: Figure | null) => figure && settledFigure(figure, doubt);
  return {
    runId: run.id,
    periodLabel: run.periodLabel,
    periodEnd: period.endDate,
    finishedAt: run.finishedAt,
    ticariBilancoKari: asRead(profitOf(db, run.id)),
    toplamYabanciKaynak: asRead(short && long && combineSum([short, long], 'para')),
    ozKaynak: asRead(balanceOf('ozkaynak')),
    finansmanGideri: asRead(known(snapshotValue(snapshot, 'financeExpense'))),
  };
}

/** Digits of a main account. */
const MAIN_CODE = 3;

export interface MizanSatiri {
  kod: string;
  ad: string;
  /** Debit less credit. */
  net: Decimal;
  borc: Decimal;
  alacak: Decimal;
  source: SourceRef;
  /** Why another part of a memo account's balance may be this year's. */
  doubt?: string;
}

const mizanSatiri = (line: LineFigures): MizanSatiri => {
  const [kod, ad] = [canonicalCode(line.accountCode), line.accountName];
  const net = fromMinor(line.debitBalanceMinor - line.creditBalanceMinor);
  return {
    kod,
    ad,
    net,
    borc: fromMinor(line.debitTotalMinor),
    alacak: fromMinor(line.creditTotalMinor),
    source: src('mizan', line.id, `${kod} ${ad}`, { amount: net, table: 'trial_balance_lines' }),
  };
};

export interface MizanSatirlari {
  run: {
    id: string;
    periodId: string;
    periodLabel: string;
    finishedAt: string | null;
    periodStart: string;
    periodEnd: string;
  };
  satirlar: MizanSatiri[];
}

/** What works over several years have earned that ended in a run's months. */
export function* finishedWorkInSteps(db: Db, runId: string): Steps<Decimal> {
  const mizanId = completedRunRef(db, runId)?.trialBalanceId;
  const mizan = mizanId ? findById({ db }, trialBalances, mizanId) : undefined;
  const byVouchers = finishedByVouchers(db, mizan, '9999-12-31');
  if (byVouchers) return byVouchers;
  const lines: ParsedMizanLine[] = [];
  const read = (rows: readonly LineFigures[]) => void lines.push(...linesWithMovements(rows));
  if (mizanId) yield* forLinesInSteps(db, mizanId, read, FINISHED_WORK_ACCOUNTS);
  const parents = parentCodes([...new Set(lines.map((line) => canonicalCode(line.accountCode)))].sort());
  return finishedWorkProfit(lines.filter((line) => !parents.has(canonicalCode(line.accountCode))));
}

/** Memo accounts with what they have taken since the year began. */
export function* withOwnMemos(
  db: Db,
  mizan: TrialBalanceRow | undefined,
  lines: readonly MizanSatiri[],
): Steps<MizanSatiri[]> {
  const carried = yield* carriedMemos(db, mizan, lines);
  if (!carried) return [...lines];
  const { doubt, on, total } = carried;
  return lines.map((line) => {
    const before = on(line.kod);
    // Where nothing tells of the year before, each memo account may hold some of it.
    if (before.isZero() && !(total.isZero() && isMemoKkeg(line.kod, line.ad))) return line;
    const net = line.net.minus(before);
    return { ...line, net, source: { ...line.source, amount: net }, ...(doubt && { doubt }) };
  });
}

/**
 * The leaves under the prefixes, so that a group and its sub-accounts are never counted twice. Memo accounts have only what
 * is this year's.
 */
export function* mizanSatirlariInSteps(
  db: Db,
  companyId: string,
  prefixes: readonly string[],
  choice: RunChoice,
): Steps<MizanSatirlari | null> {
  const found = chosenRun(db, companyId, choice);
  if (!found) return null;
  const { run, period } = found;
  const lines: MizanSatiri[] = [];
  const read = (rows: readonly LineFigures[]) => {
    for (const row of rows) if (!isBalancingLine(row)) lines.push(mizanSatiri(row));
  };
  if (run.trialBalanceId) yield* forLinesInSteps(db, run.trialBalanceId, read, prefixes);
  yield;
  const costs = lines.filter(({ kod }) => kod.startsWith('7'));
  const mizan = run.trialBalanceId ? findById({ db }, trialBalances, run.trialBalanceId) : undefined;
  const reflected = costs.length ? reflectedCosts(db, mizan) : null;
  if (reflected) for (const line of costs) line.alacak = fromMinor(reflected(line.kod));
  yield;
  const parents = parentCodes([...new Set(lines.map(({ kod }) => kod))].sort());
  yield;
  return {
    run: {
      id: run.id,
      periodId: run.periodId,
      periodLabel: run.periodLabel,
      finishedAt: run.finishedAt,
      periodStart: period.startDate,
      periodEnd: period.endDate,
    },
    satirlar: yield* withOwnMemos(
      db,
      mizan,
      lines.filter(({ kod }) => !parents.has(kod)),
    ),
  };
}
export const mizanSatirlari = (...of: Parameters<typeof mizanSatirlariInSteps>): MizanSatirlari | null =>
  atOnce(mizanSatirlariInSteps(...of));

const TAX_PROVISION = { accrued: '691', owed: '370' };

/**
 * Once a year is closed to its end, 590 or 591 holds what is left of its profit after the tax provision. What was accrued
 * for tax stands in the movements of 691 even where the taxes paid in advance were taken off 370 already.
 */
export function* closedProfitInSteps(db: Db, companyId: string, choice: RunChoice): Steps<Figure | null> {
  return (yield* closedResultInSteps(db, companyId, choice))?.profit ?? null;
}

/** As a trial balance tells them. */
export const balancesOf = (lines: readonly MizanSatiri[]) =>
  lines.map(({ kod, net, borc, alacak }) => ({
    accountCode: kod,
    debitBalance: Decimal.max(net, ZERO),
    creditBalance: Decimal.max(net.neg(), ZERO),
    debitTotal: borc,
    creditTotal: alacak,
  }));

/** No year is closed before its last month: until then 590 or 591 holds that of the year before. */
const mayBeClosed = (db: Db, trialBalanceId: string, { endDate }: { endDate: string }): boolean =>
  monthOf(findById({ db }, trialBalances, trialBalanceId)?.createdAt ?? endDate) >= monthOf(endDate);

/** The same with whether the turnovers of income and costs speak against it: 590 may hold an earlier year's result. */
export function* closedResultInSteps(
  db: Db,
  companyId: string,
  choice: RunChoice,
): Steps<{ profit: Figure; isDoubted: boolean } | null> {
  const found = chosenRun(db, companyId, choice);
  // The last months of a client who was taken over amid the year are closed with the whole of it, too.
  const isEnd =
    found?.period.endDate === (found && companyYears(db, companyId).fiscalYearOf(found.period).endDate);
  if (!found?.run.trialBalanceId || !isEnd || !mayBeClosed(db, found.run.trialBalanceId, found.period))
    return null;
  const lines: MizanSatiri[] = [];
  const read = (rows: readonly LineFigures[]) => {
    for (const row of rows) lines.push(mizanSatiri(row));
  };
  yield* forLinesInSteps(db, found.run.trialBalanceId, read, ['10', '370', '5', '6', '7']);
  const parents = parentCodes([...new Set(lines.map(({ kod }) => kod))].sort());
  const leaves = lines.filter(({ kod }) => !parents.has(kod));
  const result = leaves.filter(({ kod, net }) => kod.startsWith('59') && !net.isZero());
  if (
    !result.length ||
    !isResultMoved(leaves.map(({ kod, net }) => ({ accountCode: kod, credit: net.neg() })))
  )
    return null;
  const provisionOn = (account: string) => leaves.filter(({ kod }) => kod.startsWith(account));
  const accrued = provisionOn(TAX_PROVISION.accrued);
  const owed = provisionOn(TAX_PROVISION.owed);
  const booked = topla(accrued.map(({ borc }) => borc));
  // Where 691 is still open, 590 holds the result before tax.
  const isOpen = accrued.some(({ net }) => !net.isZero());
  const provision = isOpen ? ZERO : booked.isZero() ? topla(owed.map(({ net }) => net.neg())) : booked;
  const balances = balancesOf(leaves);
  const proven = earlierResultOn(balances);
  const opening = proven.isZero() ? yield* openingForRunInSteps(db, found.run) : null;
  const earlier = opening ? earlierResultBeside(balances, opening.lines) : proven;
  const profit = topla(result.map(({ net }) => net.neg()))
    .minus(earlier)
    .plus(provision);
  const mayHoldEarlier =
    earlier.isZero() && !(opening && accountSum(opening.lines, ['59'], 'alacak').isZero());
  const earned = mayHoldEarlier ? earnedOtherwise(balances, profit) : null;
  const note =
    'Gelir ve gider hesapları kapatılmış: kâr, 590 / 591 bakiyesi ile ayrılan vergi karşılığının (691 / 370) toplamıdır. 590 / 591’de önceki yılların sonucu kaldıysa düzeltin.';
  const told = estimated(
    profit,
    cappedSources(
      [...result, ...(isOpen ? [] : booked.isZero() ? owed : accrued)].map(({ source }) => source),
    ),
    earned
      ? `${note} Gelir ve gider hesaplarının hareketleri ${formatTRY(earned)} gösteriyor: fark önceki yılın sonucu ya da bir düzeltme kaydı olabilir.`
      : note,
    'para',
  );
  return { profit: told, isDoubted: earned !== null };
}

export const linesUnder = (lines: readonly MizanSatiri[], prefix: string): MizanSatiri[] =>
  lines.filter(({ kod }) => kod.startsWith(prefix));

export const VEHICLES_ACCOUNT = '254';
/** What is owed to the social security, and what of it is overdue or paid by instalments. */
export const PREMIUM_ACCOUNTS = ['361', '368', '438'];
/** The accounts that tell the result and what of it may not be deducted. */
export const RESULT_AND_MEMO = [
  '6',
  '7',
  '9',
  VEHICLES_ACCOUNT,
  ...PROVISION_ACCOUNTS,
  ...WORK_ACCOUNTS,
  ...PREMIUM_ACCOUNTS,
];

const costLine = ({ kod, net, borc, alacak }: MizanSatiri): CostLine => ({
  code: kod,
  net,
  debit: borc,
  credit: alacak,
});

/** The loss of who has no income yet, for whom there is no income statement. */
export function lossWithoutIncome(lines: readonly MizanSatiri[]): Figure | null {
  const loss = costsWithoutIncome(lines.map(costLine));
  const sources = linesUnder(lines, '7').map(({ source }) => source);
  return loss && estimated(loss, sources, 'Gelir hesabı yok; maliyet hesapları (7) zarar sayıldı.', 'para');
}

/** What some of the accounts held, also once the year is closed. */
export function costsHeldOn(lines: readonly MizanSatiri[], own: readonly MizanSatiri[]): Decimal {
  const before = costsBeforeClosing(lines.map(costLine), own.map(costLine));
  return topla(own.map((line) => before(costLine(line))));
}

/** The accounts of income with what they have earned, also once the year is closed. */
export function incomeOfYear(lines: readonly MizanSatiri[]): MizanSatiri[] {
  const earned = earnedBeforeClosing(lines.map(costLine));
  return lines
    .filter(({ kod }) => kod.startsWith('6'))
    .map((line) => {
      const net = earned(costLine(line)).neg();
      return { ...line, net, source: { ...line.source, amount: net } };
    });
}

/** What may not be deducted, as `notDeductibleGroups` tells it, by its main accounts. */
export const notDeductibleIn = (
  lines: readonly MizanSatiri[],
): { accounts: string[]; lines: MizanSatiri[]; total: Decimal }[] =>
  notDeductibleGroups(lines, ({ kod, ad, net, borc, alacak }) => ({
    code: kod,
    name: ad,
    net,
    debit: borc,
    credit: alacak,
  }))
    .map(({ lines, total }) => ({
      total,
      lines: lines.map(({ line, cost }) => ({
        ...line,
        net: cost,
        source: { ...line.source, amount: cost },
      })),
      accounts: [...new Set(lines.map(({ line }) => line.kod.slice(0, MAIN_CODE)))].sort(),
    }))
    .sort((a, b) => (a.accounts[0] ?? '').localeCompare(b.accounts[0] ?? ''));

/** The accounts that hold what of this year's costs may not be deducted. */
export const refusedOfYear = (lines: readonly MizanSatiri[]): MizanSatiri[] =>
  notDeductibleIn(lines).flatMap((group) => group.lines.filter(({ kod, ad }) => !isOfEarlierYear(kod, ad)));

/** Notes in another currency aren't discounted at the central bank's rate (VUK md. 280). */
export const liraNotes = (lines: readonly MizanSatiri[]): MizanSatiri[] =>
  lines.filter(({ kod, ad }) => !isForeignCurrencyAccount({ accountCode: kod, accountName: ad }));

/** Finds the trial-balance lines behind a note's nominal, when it is the whole balance of its account. */
export function mizanKaynaklari({ db }: { db: Db }, companyId: string | null, runId: string | null) {
  const { alacak, borc } = VERGI_ONERI_HESAPLARI.value.reeskont;
  const read = companyId && runId ? mizanSatirlari(db, companyId, [...alacak, ...borc], { runId }) : null;
  const accounts = new Map<string, { total: Decimal; sources: readonly SourceRef[] }>();
  const balanceOf = (account: string) => {
    const lines = liraNotes(linesUnder(read?.satirlar ?? [], account));
    const balance = {
      total: topla(lines.map(({ net }) => net)).abs(),
      sources: cappedSources(lines.map(({ source }) => source)),
    };
    accounts.set(account, balance);
    return balance;
  };
  return (account: string, minor: number): readonly SourceRef[] => {
    const { total, sources } = accounts.get(account) ?? balanceOf(account);
    return total.equals(fromMinor(minor)) ? sources : [];
  };
}
