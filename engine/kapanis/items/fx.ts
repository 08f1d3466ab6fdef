/*
 * Judges whether balances in foreign currency were revalued at the end of the period. Foreign
 * amounts entered by the user decide first; otherwise fromTrialBalance searches account names,
 * booked differences and revalued loans for signs. Accounts whose names show no currency take the
 * path of withoutNamedAccounts. The helpers below supply the booked amount, the reasons for doubt
 * and a sentence on the position in each currency, which the reader can check against statements.
 */
import { canonicalCode, postedCode } from '#shared/analiz/accounts/account-code.ts';
import {
  currenciesNamedBy,
  foreignCurrencyCodesInLines,
  isForeignCurrencyAccount,
  mayBeInForeignCurrency,
} from '#shared/analiz/accounts/account-currencies.ts';
import type { RevaluedLoan } from '#shared/analiz/revalued-loans.ts';
import {
  creditSum,
  debitSum,
  groupFigure,
  hasBalance,
  incomeAccountsOpen,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { debitNetOf, isUnder, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { monthOf } from '#shared/dates/months.ts';
import { toMoney } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatInteger, formatNumber, formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import { kurDegerlemeKapanisKarari } from '../kur-degerleme/revaluation.ts';
import type { ChecklistInput, ChecklistItem, ClosingFxRate } from '../records.ts';

const accounts = CLOSING_CHECKLIST_ACCOUNTS.value;
const item = itemOf('KUR_DEGERLEME');

const RATE_PLACES = 4;
/**
 * A code longer than this is taken for a sub-account, which tells adviceFor whether the user
 * already has the detail.
 */
const MAIN_ACCOUNT_DIGITS = 3;
const REVALUE =
  'Dövizli hesapların döviz bakiyesini dönem sonu kuruyla çarpıp mizandaki TL bakiyeyle karşılaştırın; farkı 646 / 656 hesaplarına, kredilerde finansman giderine kaydedin.';

/** Where the user has entered foreign amounts, their revaluation decides. */
export function fxItem(input: ChecklistInput): ChecklistItem {
  const { revaluation } = input;
  const decision = kurDegerlemeKapanisKarari(revaluation);
  // A revaluation without a decision also goes on to the trial balance, and its mere presence
  // still matters there: it silences the question about firms abroad.
  if (!revaluation || !decision) return fromTrialBalance(input);
  const { durum, ...texts } = decision;
  return item(durum, {
    ...texts,
    evidence: revaluation.recorded,
    impact: { label: 'Değerleme farkı (kambiyo kârı + / zararı −)', figure: revaluation.net },
  });
}

/** A trial balance has no foreign amounts: it can show that differences were booked, never that they are right. */
function fromTrialBalance({
  lines,
  fxRates,
  period,
  revaluation,
  revaluedLoans = [],
}: ChecklistInput): ChecklistItem {
  const all = linesUnder(lines, accounts.fxValued).filter(
    (line) => hasBalance(line) && isForeignCurrencyAccount(line),
  );
  if (!all.length) return withoutNamedAccounts(lines, Boolean(revaluation));
  // Loan differences count as a year-end revaluation only if booked in the month in which the
  // period ends. For a period ending in December, a booking in November leaves the loan among the
  // accounts still to be examined.
  const atEnd = revaluedLoans.filter(({ day }) => monthOf(day) === monthOf(period.endDate));
  const isRevalued = (line: ParsedMizanLine) =>
    atEnd.some(({ loans }) => loans.some((code) => isOf(line, code)));
  const others = all.filter((line) => !isRevalued(line));
  // Of five named accounts with two revalued loans, the three others are examined. If all five
  // were revalued, held falls back to all of them, so that the message and evidence still have
  // accounts to describe.
  const held = others.length ? others : all;

  // Assets and debts are both revalued: one doesn't cancel the other.
  const evidence = groupFigure(debitSum(held, ['1', '2']), creditSum(held, ['3', '4']));
  const isRest = held.length < all.length;
  const subject = `${isRest ? 'Kur farkı kaydedilen hesaplar dışında adında' : 'Adında'} döviz geçen ${formatInteger(held.length)} hesap`;
  const positions = foreignCurrencyCodesInLines(held).map((code) => positionText(held, code, fxRates));
  const finding = (conclusion: string) => ({
    message: [conclusion, ...positions].join(' '),
    recommendation: REVALUE,
    evidence,
  });

  // Differences also arise from collections and payments, so only lines whose name speaks of
  // valuation prove a year-end booking. Being found is enough; the net may be a gain or a loss.
  const revalued = creditSum(lines.filter(namesRevaluation), accounts.fxDifferences);
  if (revalued.found)
    return item('yapilmis', {
      ...finding(`${subject} var; kur farkı hesaplarında (646 / 656) değerleme kaydı görünüyor.`),
      impact: { label: 'Kaydedilen değerleme farkı (646 − 656)', figure: groupFigure(revalued) },
    });

  // From here each account named with a currency is a loan revalued in the last month. What can
  // still spoil the result is an account that may be in a foreign currency without its name saying
  // so.
  if (!others.length) {
    const abroad = linesUnder(lines, accounts.fxValued).filter(
      (line) =>
        hasBalance(line) &&
        mayBeInForeignCurrency(line) &&
        !isForeignCurrencyAccount(line) &&
        !isRevalued(line),
    );
    // Serves as both text and switch: an empty string means that no such account is left, and the
    // item then counts as done.
    const left = abroad.length
      ? `, ancak yurt dışındaki firmaların ${formatInteger(abroad.length)} hesabında kur farkı görünmüyor`
      : '';
    // The amount is taken from the whole of revaluedLoans, so differences booked in earlier months
    // are part of it too.
    return item(left ? 'belirlenemedi' : 'yapilmis', {
      ...finding(`${subject} var; kur farkları dönemin son ayında kaydedilmiş${left}.`),
      impact: { label: 'Kaydedilen değerleme farkı', figure: bookedDifference(lines, revaluedLoans) },
    });
  }

  const impact = {
    label: 'Değerleme farkı (kambiyo kârı veya zararı)',
    figure: unknownAmount(
      'Değerleme farkı hesapların döviz tutarı ve dönem sonu kuruyla hesaplanır; mizanda döviz tutarı yoktur.',
      [...evidence.sources, ...fxRates.map(rateRef)],
      'hesapların döviz tutarları',
    ),
  };
  // A missing booking is held against the books only if whyUnclear finds no other explanation;
  // otherwise the item stays undecided, with the same unknown amount.
  const doubt = whyUnclear(lines, held);
  return doubt
    ? item('belirlenemedi', { ...finding(`${subject} var; ${doubt}.`), impact })
    : item('yapilmamis', {
        ...finding(`${subject} bakiye verdiği hâlde kur farkı (646 / 656) kaydı yok.`),
        impact,
      });
}

/** With the accounts at hand another trial balance tells no more: only the user knows which are in a currency. */
const adviceFor = (lines: readonly ParsedMizanLine[]): string =>
  linesUnder(lines, accounts.fxValued).some(({ accountCode }) => accountCode.length > MAIN_ACCOUNT_DIGITS)
    ? 'Hangi alt hesapların dövizli olduğu adlarından anlaşılmıyor; hesapları döviz tutarlarıyla Kur Değerlemesi ekranına yazın.'
    : 'Alt hesapları gösteren mizanı yükleyin.';

/** Where the user has said that the accounts of firms abroad are in lira (`isAnswered`), they ask for nothing. */
function withoutNamedAccounts(lines: readonly ParsedMizanLine[], isAnswered: boolean): ChecklistItem {
  const evidence = groupFigure(creditSum(lines, accounts.fxDifferences));
  // These accounts carry no currency in their names, because withoutNamedAccounts runs only after
  // the search for named ones came back empty.
  const abroad = isAnswered
    ? []
    : linesUnder(lines, accounts.fxValued).filter((line) => hasBalance(line) && mayBeInForeignCurrency(line));
  if (abroad.length)
    return item('belirlenemedi', {
      message: `Yurt dışındaki firmaların ${formatInteger(abroad.length)} hesabında bakiye var; hangi para biriminde oldukları adlarından anlaşılmıyor.`,
      recommendation: `Hesapları Kur Değerlemesi ekranında döviz tutarlarıyla doldurun; TL olanlara TRY yazın. ${REVALUE}`,
      evidence: groupFigure(debitSum(abroad, ['1', '2']), creditSum(abroad, ['3', '4'])),
    });
  // Exchange differences or export sales hint at foreign currency that the names don't reveal, so
  // the check can't be dismissed as not applicable.
  return wasUsed(lines, [...accounts.fxDifferences, ...accounts.exports])
    ? item('belirlenemedi', {
        message:
          'Kur farkı (646 / 656) veya yurt dışı satış (601) kaydı var, ancak hesap adlarından dövizli bakiye tanınamadı.',
        recommendation: `${adviceFor(lines)} ${REVALUE}`,
        evidence,
      })
    : item('uygulanmaz', {
        message:
          'Mizanda adında döviz geçen bakiye, kur farkı (646 / 656) ve yurt dışı satış (601) yok; adından anlaşılmayan dövizli hesaplar bu kontrolde görünmez.',
        recommendation: 'Dövizli hesap açıldığında dönem sonunda kur değerlemesini yapın.',
        evidence,
      });
}

/**
 * Adds up the differences by the trial balance line that carries them. Two bookings on one line
 * become one source with their sum, so the amounts of the sources add up to the figure. Lines
 * without a booking are left out.
 */
function bookedDifference(lines: readonly ParsedMizanLine[], revalued: readonly RevaluedLoan[]): Figure {
  const booked = lines.flatMap((line) => {
    const own = revalued.filter(({ accountCode }) => isOf(line, accountCode));
    return own.length ? [{ line, amount: sumOf(own, ({ minor }) => minorToDecimal(minor)) }] : [];
  });
  const sources = booked.map(({ line, amount }) => mizanRef(line, amount));
  return figure(
    sumOf(booked, ({ amount }) => amount),
    sources,
    { unit: 'para' },
  );
}

/** A ledger may part its codes otherwise, or into further sub-accounts. */
const isOf = (line: ParsedMizanLine, code: string): boolean =>
  `${canonicalCode(code)}.`.startsWith(`${canonicalCode(postedCode(line))}.`);

/**
 * The name is folded before the search, so the word sought must itself be in folded form, without
 * "ğ".
 */
const namesRevaluation = ({ accountName }: ParsedMizanLine) => foldChars(accountName).includes('degerleme');

/**
 * Gives the first reason why a missing booking proves nothing, or null if none applies. The caller
 * has already ruled out differences named as valuation, so any use of 646 / 656 seen here has an
 * unknown origin.
 */
function whyUnclear(lines: readonly ParsedMizanLine[], held: readonly ParsedMizanLine[]): string | null {
  if (wasUsed(lines, accounts.fxDifferences))
    return 'kur farkı (646 / 656) kaydedilmiş, ancak dönem sonu değerlemesinden mi, tahsilat ve ödemelerden mi doğduğu anlaşılamıyor';
  // Closed income accounts show no balance, so an absent difference there is no evidence that none
  // was booked.
  if (!incomeAccountsOpen(lines)) return 'gelir hesapları bakiye vermediği için kur farkı kaydı görülemiyor';
  // Every examined account must be a loan: a single bank or customer account would need 646 / 656,
  // and finance costs couldn't explain its gap. The caller passes at least one account, so the
  // test isn't met by an empty list.
  if (
    held.every(({ accountCode }) => isUnder(accountCode, accounts.loans)) &&
    wasUsed(lines, accounts.financeCosts)
  )
    return 'kredilerin kur farkı finansman giderlerinin içinde izleniyor olabilir';
  return null;
}

/** What the books would hold in the currency if they were revalued: the reader compares it with the statements. */
function positionText(
  held: readonly ParsedMizanLine[],
  currency: string,
  rates: readonly ClosingFxRate[],
): string {
  // Debts count as negative here, so they offset assets, unlike in the evidence figure. A line
  // that names two currencies enters the position of both.
  const net = sumOf(
    held.filter((line) => currenciesNamedBy(line).includes(currency)),
    debitNetOf,
  );
  const position = `${currency} hesaplarının net bakiyesi ${formatTRY(net)}`;
  const found = rates.find((rate) => rate.currency === currency);
  if (!found) return `${position} (dönem sonu kuru kayıtlı değil).`;
  const { rate, rateDate } = found;
  // Receivables of 400.000 and a loan of 1.000.000 in USD net to −600.000; at a rate of 40 that
  // reads as −15.000 USD.
  return `${position} (${formatDateTR(rateDate)} tarihli ${formatNumber(rate, RATE_PLACES)} kuruyla ${formatNumber(toMoney(net.dividedBy(rate)))} ${currency}).`;
}

/**
 * The source's amount is the rate itself, not a sum of money from the books.
 */
const rateRef = ({ id, currency, source, rate, rateDate }: ClosingFxRate): SourceRef =>
  src('kur', id, `${currency} · ${source} döviz alış · ${rateDate}`, {
    table: 'fx_rates',
    date: rateDate,
    amount: rate,
  });
