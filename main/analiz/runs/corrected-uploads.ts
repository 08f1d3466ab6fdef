// Trial balances that are loaded month by month, each from the year's first day on: a month that was corrected and loaded anew
// makes the later ones old.

import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { holdsCorrection, type Turnovers } from '#shared/analiz/tablolar/lines/holds-correction.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { turnoversBeginOn } from '../../db/stores/analiz/own-turnovers.ts';
import { hasMovementTotals, linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import {
  guncelMizan,
  listUsableMizanlar,
  type TrialBalanceRow,
} from '../../db/stores/analiz/trial-balances.ts';
import { heldBooks } from '../../db/stores/belge/journal-opening.ts';
import { knownOfRecord } from '../../db/stores/known-until-written.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';

export interface CorrectedUpload {
  period: FiscalPeriodRow;
  /** The earlier month as it was when the later one came, and as it is now. */
  was: TrialBalanceRow;
  is: TrialBalanceRow;
  /** How much more it earned than it had. */
  moreMinor: number;
  /** The later month's own figures prove that it lacks the correction; otherwise it may hold it. */
  isLacking: boolean;
}

const cameAfter = (one: TrialBalanceRow, other: TrialBalanceRow): boolean =>
  one.createdAt === other.createdAt ? one.id > other.id : one.createdAt > other.createdAt;

const mainTurnovers = (db: Db, { id }: TrialBalanceRow): Turnovers =>
  new Map(
    mainAccountLines(db, id, { sidesApart: false }).map(({ accountCode, debitTotal, creditTotal }) => [
      anaHesapKodu(accountCode),
      [decimalToMinor(debitTotal ?? ZERO), decimalToMinor(creditTotal ?? ZERO)],
    ]),
  );

const turnoversUnder = (db: Db, { id }: TrialBalanceRow, accounts: readonly string[]): Turnovers =>
  new Map(
    linesOfAccounts(db, id, accounts).map(({ accountCode, debitTotalMinor, creditTotalMinor }) => [
      accountCode.trim(),
      [debitTotalMinor, creditTotalMinor],
    ]),
  );

const resultOf = (turnovers: Turnovers): number =>
  [...turnovers].reduce(
    (sum, [code, [debit, credit]]) => (/^[67]/.test(code) ? sum + credit - debit : sum),
    0,
  );

/** Whether the later month was loaded anew, too, and has changed by what the earlier one has, to the kuruş. */
function changedAlike(
  db: Db,
  mizan: TrialBalanceRow,
  changed: readonly string[],
  ofEarlier: readonly Turnovers[],
): boolean {
  const former = listUsableMizanlar(db, mizan.companyId, mizan.periodId).find((one) => cameAfter(mizan, one));
  if (!former) return false;
  const changesOf = ([was, is]: readonly Turnovers[], code: string) =>
    [0, 1].map((side) => (is?.get(code)?.[side] ?? 0) - (was?.get(code)?.[side] ?? 0));
  const ofLater = [former, mizan].map((one) => mainTurnovers(db, one));
  return changed.some((code) => {
    const later = changesOf(ofLater, code);
    return changesOf(ofEarlier, code).some((change, side) => change !== 0 && change === later[side]);
  });
}

function comparedWith(
  db: Db,
  mizan: TrialBalanceRow,
  period: FiscalPeriodRow,
): (CorrectedUpload & { isHeld: boolean }) | null {
  const versions = listUsableMizanlar(db, period.companyId, period.id);
  const [is] = versions;
  const was = versions.find((version) => cameAfter(mizan, version));
  if (!is || !was || !cameAfter(is, mizan)) return null;
  const all = [was, is, mizan];
  if (!all.every((one) => !heldBooks(one) && hasMovementTotals(db, one))) return null;
  if (new Set(all.map((one) => turnoversBeginOn(db, one))).size > 1) return null;
  const [before, now] = [mainTurnovers(db, was), mainTurnovers(db, is)];
  const changed = [...new Set([...before.keys(), ...now.keys()])].filter(
    (code) => String(before.get(code) ?? [0, 0]) !== String(now.get(code) ?? [0, 0]),
  );
  if (!changed.length) return null;
  const isAlike = changedAlike(db, mizan, changed, [before, now]);
  const [old = new Map(), corrected = new Map(), later = new Map()] = all.map((one) =>
    turnoversUnder(db, one, changed),
  );
  const holds = isAlike || holdsCorrection(old, corrected, later);
  const moreMinor = resultOf(now) - resultOf(before);
  return { period, was, is, moreMinor, isLacking: holds === false, isHeld: holds === true };
}

/** The earlier months that were corrected since a trial balance was loaded, unless that holds the corrections already. */
export const correctedUploads = knownOfRecord((db, mizan: TrialBalanceRow): readonly CorrectedUpload[] => {
  const { companyId, endDate } = heldPeriod(db, mizan.id);
  const corrected = listFiscalPeriods(db, companyId)
    .filter((period) => period.endDate < endDate)
    .flatMap((period) => comparedWith(db, mizan, period) ?? []);
  const isLacking = corrected.some((one) => one.isLacking);
  if (!isLacking && corrected.some(({ isHeld }) => isHeld)) return [];
  // A month that was loaded anew after another one has its correction, too.
  return corrected.filter(({ isHeld }) => !isHeld).map((one) => ({ ...one, isLacking }));
});

/** For the user. */
export function correctedUploadText(db: Db, mizan: TrialBalanceRow): string | null {
  // The first one was corrected, and those after it were loaded anew for it.
  const corrected = correctedUploads(db, mizan).at(-1);
  if (!corrected) return null;
  const { period, is, moreMinor, isLacking } = corrected;
  const { label } = heldPeriod(db, mizan.id);
  const result = moreMinor
    ? ` (sonucu ${formatMoneyMinor(Math.abs(moreMinor))} daha ${moreMinor > 0 ? 'yüksek' : 'düşük'})`
    : '';
  const advice = isLacking
    ? `${label} mizanı bu düzeltmeyi içermiyor: onu da yeniden yükleyin.`
    : `${label} mizanı daha önce yüklenmişti; düzeltmeyi içermiyorsa onu da yeniden yükleyin.`;
  return `${period.label} mizanı ${formatDate(is.createdAt)} gününde düzeltilip yeniden yüklendi${result}. ${advice}`;
}

/** The same for whoever loads the corrected month: which later ones wait for him. */
export function olderMonthsText(db: Db, mizan: TrialBalanceRow): string | null {
  const { companyId, endDate, label } = heldPeriod(db, mizan.id);
  const older = listFiscalPeriods(db, companyId)
    .filter((period) => period.endDate > endDate)
    .flatMap((period) => {
      const later = guncelMizan(db, companyId, period.id);
      const corrected = later && correctedUploads(db, later).find(({ is }) => is.id === mizan.id);
      return corrected ? { ...period, isLacking: corrected.isLacking } : [];
    })
    .toSorted((a, b) => a.endDate.localeCompare(b.endDate));
  if (!older.length) return null;
  const condition = older.some(({ isLacking }) => isLacking) ? '' : 'düzeltmeyi içermiyorlarsa ';
  return `${label} mizanı öncekinden farklı. Sonraki dönemlerin mizanları (${older.map((period) => period.label).join(', ')}) daha önce yüklenmişti; ${condition}onları da yeniden yükleyin.`;
}
