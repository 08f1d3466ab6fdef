// Whether a period still opens with what the year before ended with: that may have been corrected since.

import { anaHesapKodu, postedCode } from '#shared/analiz/accounts/account-code.ts';
import { type Balance, carryOver } from '#shared/analiz/accounts/carried.ts';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { monthOf } from '#shared/dates/months.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { holdsBalances, isMadeByHand, mizanIcerikIzi } from '../../db/stores/analiz/trial-balance-lines.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import { guncelMizan, type TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import {
  heldBooks,
  journalOpeningNets,
  lacksOpening,
  opensWithVoucher,
  reopenedOtherwise,
  tellsOpening,
} from '../../db/stores/belge/journal-opening.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';

/** Not every program carries off-balance accounts over. */
const BALANCE_ACCOUNT = /^[1-5]/;
const RESULTS = /^5[789]/;
/** Results and VAT open on other accounts than they ended on. */
const NETTED = /^(5[789]|19[01]|360|391)/;
const RESULTS_NAME = 'Geçmiş yılların sonuçları';
/** A program may round each account's balance anew. */
const LIRA = 100;
const MOST_NAMED = 5;

const nameOf = (code: string) =>
  RESULTS.test(code) ? RESULTS_NAME : `${code} ${tekduzenAccount(code)?.name ?? 'hesabı'}`;

/** Both in one form: last year's result in the equity, VAT netted. */
function openingForm(balances: Iterable<Balance>, periodStart: string): Map<string, number> {
  const form = new Map<string, number>();
  for (const { accountCode, debit, credit } of carryOver(balances, { periodStart })) {
    if (!BALANCE_ACCOUNT.test(accountCode)) continue;
    const name = nameOf(accountCode);
    form.set(name, (form.get(name) ?? 0) + debit - credit);
  }
  return form;
}

const differs = ({ was, is }: { was: number; is: number }) => Math.abs(was - is) >= LIRA;

/** One customer's balance may have become another's, though all of them owe the same. */
const withinMains = (db: Db, mizan: TrialBalanceRow, lastId: string, told: ReadonlySet<string>) =>
  reopenedOtherwise(db, mizan, lastId)
    .filter(
      (line) =>
        BALANCE_ACCOUNT.test(line.accountCode) &&
        !NETTED.test(line.accountCode) &&
        !told.has(nameOf(anaHesapKodu(line.accountCode))) &&
        postedCode(line) === line.accountCode,
    )
    .map((line) => ({
      name: `${line.accountCode} ${line.accountName}`,
      was: line.opened,
      is: line.ended,
    }))
    .filter(differs);

/** Every view of a run asks, and sums over long trial balances take a frame. */
const known = new WeakMap<Db, Map<string, { state: string; outdated: string | null }>>();

/** For the user: where last year's end has become another than the balances with which the run's books opened. */
export function outdatedOpening(db: Db, run: AnalysisRunRow): string | null {
  const mizan = findById({ db }, trialBalances, run.trialBalanceId);
  const period = mizan && tellsOpening(mizan) && heldPeriod(db, mizan.id);
  if (!period) return null;
  const years = companyYears(db, run.companyId);
  const before = years.openingOf(period);
  const last = before && guncelMizan(db, run.companyId, before.id);
  if (!last || years.fiscalYearOf(period).startDate !== period.startDate) return null;
  if (heldPeriod(db, last.id).endDate < before.endDate || lacksOpening(db, last)) return null;
  if (!holdsBalances(db, last.id)) return null;
  const state = `${last.id} ${mizanIcerikIzi(db, last.id)}`;
  const ofDb = known.get(db) ?? new Map();
  known.set(db, ofDb);
  const found = ofDb.get(mizan.id);
  if (found?.state === state) return found.outdated;
  const outdated = compare(db, { mizan, period }, { last, before });
  ofDb.set(mizan.id, { state, outdated });
  return outdated;
}

function remedyOf(
  db: Db,
  mizan: TrialBalanceRow,
  { startDate }: FiscalPeriodRow,
  { last, before }: { last: TrialBalanceRow; before: FiscalPeriodRow },
): string {
  const [own, earlier] = [heldBooks(mizan), heldBooks(last)];
  // Last year may have been closed with its tax since it was read.
  if (opensWithVoucher(mizan))
    return earlier?.readAt && earlier.readAt < (own?.readAt ?? '')
      ? `Önce ${before.label} dönemini yeniden senkronlayın; fark kalırsa açılış fişini ya da o yılın kayıtlarını muhasebe programında düzeltin.`
      : 'Açılış fişini ya da önceki yılın kayıtlarını muhasebe programında düzeltip bu dönemi yeniden senkronlayın.';
  // It opens with what the program's own earlier vouchers left, whatever else is known of last year.
  const isCarriedByProgram = own?.months?.some(({ month }) => month < monthOf(startDate));
  if (isCarriedByProgram && isMadeByHand(db, last))
    return `${before.label} mizanı dosyadan ya da elle geldi: farkı muhasebe programına da girip bu dönemi yeniden senkronlayın.`;
  return isCarriedByProgram && (earlier?.readAt ?? '') < (own?.readAt ?? '')
    ? `${before.label} dönemini yeniden senkronlayın.`
    : 'Bu dönemi yeniden senkronlayın.';
}

function compare(
  db: Db,
  { mizan, period }: { mizan: TrialBalanceRow; period: FiscalPeriodRow },
  { last, before }: { last: TrialBalanceRow; before: FiscalPeriodRow },
): string | null {
  const opening = journalOpeningNets(db, mizan);
  if (!opening.length) return null;
  const ended = mainAccountLines(db, last.id, { sidesApart: false }).map((line) => ({
    accountCode: line.accountCode.trim().slice(0, 3),
    net: decimalToMinor(line.debitBalance.minus(line.creditBalance)),
    isConcluded: true,
  }));
  if (!ended.some(({ net }) => net)) return null;
  const began = opening.map(({ mainCode, netMinor }) => ({
    accountCode: mainCode,
    net: netMinor,
    isConcluded: true,
  }));
  const opened = openingForm(began, period.startDate);
  const closed = openingForm(ended, period.startDate);
  const mains = [...new Set([...opened.keys(), ...closed.keys()])]
    .map((name) => ({ name, was: opened.get(name) ?? 0, is: closed.get(name) ?? 0 }))
    .filter(differs);
  const told = new Set(mains.map(({ name }) => name));
  const differing = [...mains, ...withinMains(db, mizan, last.id, told)]
    .sort((a, b) => Math.abs(b.was - b.is) - Math.abs(a.was - a.is))
    .slice(0, MOST_NAMED);
  const remedy = remedyOf(db, mizan, period, { last, before });
  // Either may be the wrong one, from the start or since a correction.
  const named = differing.map(
    ({ name, was, is }) =>
      `${name} açılışta ${formatMoneyMinor(was)}, ${before.label} sonunda ${formatMoneyMinor(is)}`,
  );
  return named.length
    ? `${period.label} döneminin açılışı ${before.label} sonuna uymuyor: ${named.join('; ')}. ${remedy}`
    : null;
}
