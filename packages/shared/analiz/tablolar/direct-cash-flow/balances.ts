/*
 * Turns bank balances into figures with sources: one from the trial balance, one from the
 * statements of covered accounts, and the difference between two such figures. An unknown balance
 * is carried as a missing or partial figure instead of counting as zero, and the difference passes
 * the weaker status on.
 */
import { type Decimal, toMoney } from '../../../money/decimal.ts';
import { defined } from '../../../money/defined.ts';
import { type Figure, type FigureStatus, figure, missing, partial } from '../../../money/figure.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { lacksBalanceSheet, UNKNOWN_BALANCE } from '../lines/income-alone.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { mizanRef } from '../lines/source-refs.ts';
import { debitNetOf, linesUnder, sumOf } from '../lines/sums.ts';
import { type CoverageAccount, isCovered } from './coverage.ts';

export const STATEMENT_INPUT = 'banka ekstresi';

export const BANK_LEDGER_ACCOUNTS = defined<readonly string[]>(
  ['102'],
  'Tekdüzen Hesap Planı: 102 Bankalar (1 Sıra No.lu Muhasebe Sistemi Uygulama Genel Tebliği).',
  '1994-01-01',
);

/**
 * Names the bank statement as the input that is lacking, whichever balance the note is about.
 */
export const missingMoney = (note: string): Figure => missing(note, [], [STATEMENT_INPUT], 'para');

interface LedgerCash {
  value: Decimal;
  sources: readonly SourceRef[];
}

/** The bank accounts of a trial balance; none without a trial balance. */
export function ledgerBank(lines: readonly ParsedMizanLine[]): LedgerCash | null {
  // No lines at all means no trial balance, hence null. Lines without any 102 account go on and
  // count as a known balance of zero.
  if (!lines.length) return null;
  const accounts = linesUnder(lines, BANK_LEDGER_ACCOUNTS.value);
  return {
    value: toMoney(sumOf(accounts, debitNetOf)),
    sources: accounts.map((line) => mizanRef(line, debitNetOf(line))),
  };
}

export function ledgerFigure(lines: readonly ParsedMizanLine[], label: string): Figure {
  // Has to come before `ledgerBank`, which would sum such lines like any others and report zero
  // where the balance is unknown.
  if (lacksBalanceSheet(lines)) return UNKNOWN_BALANCE;
  const cash = ledgerBank(lines);
  return cash ? figure(cash.value, cash.sources, { unit: 'para' }) : missingMoney(`${label} için mizan yok.`);
}

/** What the covered accounts held by their statements. */
export function balanceFigure(
  accounts: readonly CoverageAccount[],
  balanceOf: (account: CoverageAccount) => Decimal | null,
  status: FigureStatus,
  label: string,
): Figure {
  const covered = accounts.filter(isCovered);
  if (!covered.length) return missingMoney(`${label} hesaplanamadı: kapsanan banka hesabı yok.`);
  // Only null drops out here. A zero balance is still a Decimal object and therefore truthy, so it
  // counts as known.
  const known = covered.flatMap((account) => {
    const balance = balanceOf(account);
    return balance ? [{ account, balance }] : [];
  });
  // Asks `balanceOf` again for the same accounts, so it must answer alike both times; otherwise an
  // account could land in both lists or in neither.
  const unknown = covered.filter((account) => !balanceOf(account)).map((account) => account.label);
  if (!known.length)
    return missing(`${label} hesaplanamadı: ekstrelerde bakiye bilgisi yok.`, [], unknown, 'para');
  const total = toMoney(sumOf(known, ({ balance }) => balance));
  const sources = known.map(({ account, balance }) =>
    src('kayit', account.accountId, `${account.label} (ekstre bakiyesi)`, {
      amount: balance,
      table: 'bank_accounts',
    }),
  );
  // The caller's status is used only when every covered account has a balance. With A at 100 and B
  // unknown, the total is 100, given as partial and naming B.
  if (!unknown.length) return figure(total, sources, { status, unit: 'para' });
  const note = `Kısmi toplam: ${unknown.join(', ')} hesabının ekstresinde bakiye bilgisi yok.`;
  return partial(total, sources, unknown, 'para', note);
}

/**
 * The sign is a minus b, so 80 against 100 gives -20. The sources of both sides are kept even when
 * the difference can't be worked out.
 */
export function differenceFigure(a: Figure, b: Figure, label: string, note?: string): Figure {
  const sources = [...a.sources, ...b.sources];
  if (!a.value || !b.value) {
    const reason = `${label} hesaplanamadı; karşılaştırılan tutarlardan biri bilinmiyor.`;
    return missing(reason, sources, [label], 'para');
  }
  const statuses = [a.status, b.status];
  // The order of the list is the precedence: 'kismi' beside 'tahmini' gives 'kismi', 'tahmini'
  // beside 'kesin' gives 'tahmini'. With neither on either side the difference is 'kesin'.
  const status = (['kismi', 'tahmini'] as const).find((one) => statuses.includes(one)) ?? 'kesin';
  return figure(toMoney(a.value.minus(b.value)), sources, { status, unit: 'para', note });
}
