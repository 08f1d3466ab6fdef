// What the trial balances that a company loads month by month tell of its VAT: a month is what one of them adds to the one before.
import {
  BEYAN_MUAVIN_ESLEMELERI,
  type BeyanMuavinGirdisi,
  type BeyanTutari,
  ERTELENEN_KDV,
} from '#engine/karsilastirma/beyan-muavin.ts';
import { type Hareket, tutarOf } from '#engine/karsilastirma/kind.ts';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthSpan } from '#shared/dates/span.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { isVatInLira } from '#shared/sheets/vat-rates.ts';
import type { Db } from '../db/connection.ts';
import { heldPeriod } from '../db/stores/analiz/held-period.ts';
import {
  lacksFirstTurnovers,
  turnoversBeginOn,
  turnoversGoOnFrom,
} from '../db/stores/analiz/own-turnovers.ts';
import { hasMovementTotals, linesOfAccounts } from '../db/stores/analiz/trial-balance-lines.ts';
import { mainAccountLines } from '../db/stores/analiz/trial-balance-sums.ts';
import { guncelMizan, type TrialBalanceRow } from '../db/stores/analiz/trial-balances.ts';
import { currencyDoubtOf, heldBooks } from '../db/stores/belge/journal-opening.ts';
import { knownUntilWritten } from '../db/stores/known-until-written.ts';
import { listFiscalPeriods } from '../db/stores/sirket/periods.ts';
import { oncekiKdvDevri } from '../vergi/girdiler/saved.ts';
import { mizanKaynakEtiketi } from './books.ts';

const { devredenKdv, indirilecekKdv, hesaplananKdv, odenecekVergi } = TURET_HESAPLAR.value;
const SALES = '600';
/** One that lacks an account of these has none of it. */
const ACCOUNTS = [SALES, hesaplananKdv, indirilecekKdv];
/** Returns and books round their kuruş each on their own. */
const ROUNDED_MINOR = 100;

interface Turnovers {
  mizan: TrialBalanceRow;
  from: string;
  to: string;
}

const answers = knownUntilWritten<Turnovers[]>();

/** The trial balances of a company whose turnovers add up from a known day on. A program's own books have a ledger. */
function turnoversOf(db: Db, companyId: string): Turnovers[] {
  const known = answers(db);
  const told =
    known.get(companyId) ??
    listFiscalPeriods(db, companyId).flatMap((period) => {
      const mizan = guncelMizan(db, companyId, period.id);
      const isTold =
        mizan &&
        !heldBooks(mizan)?.journalId &&
        !currencyDoubtOf(db, mizan) &&
        hasMovementTotals(db, mizan) &&
        !lacksFirstTurnovers(mizan) &&
        !turnoversGoOnFrom(db, mizan);
      return isTold ? { mizan, from: turnoversBeginOn(db, mizan), to: heldPeriod(db, mizan.id).endDate } : [];
    });
  known.set(companyId, told);
  return told;
}

/** A month's trial balance, and the one before that it goes on from; none for the first month of both. */
interface OwnMonth {
  ay: string;
  last: TrialBalanceRow;
  before: TrialBalanceRow | null;
}

function ownMonths(told: readonly Turnovers[], months: readonly string[]): OwnMonth[] {
  return months.flatMap((ay): OwnMonth | [] => {
    const { from, to } = monthSpan(ay);
    const ending = told.filter((one) => one.to === to);
    const alone = ending.find((one) => one.from === from);
    if (alone) return { ay, last: alone.mizan, before: null };
    const pairs = ending.flatMap((last) => {
      const before = told.find((one) => one.from === last.from && one.to === addDays(from, -1));
      return before ? { ay, last: last.mizan, before: before.mizan } : [];
    });
    return pairs[0] ?? [];
  });
}

/** Which trial balances the months of a period are told by. */
export const monthlyBalances = (db: Db, companyId: string, months: readonly string[]): OwnMonth[] =>
  ownMonths(turnoversOf(db, companyId), months);

interface Account extends Hareket {
  /** Debits are positive. */
  bakiyeMinor: number;
}

const NONE: Account = { borcMinor: 0, alacakMinor: 0, bakiyeMinor: 0 };

const accountsOf = (db: Db, { id }: TrialBalanceRow): ReadonlyMap<string, Account> =>
  new Map(
    mainAccountLines(db, id, { sidesApart: false }).map((line) => [
      anaHesapKodu(line.accountCode),
      {
        borcMinor: decimalToMinor(line.debitTotal ?? ZERO),
        alacakMinor: decimalToMinor(line.creditTotal ?? ZERO),
        bakiyeMinor: decimalToMinor(line.debitBalance.minus(line.creditBalance)),
      },
    ]),
  );

/** VAT that became payable; null where no account names it. */
function vatOwed(db: Db, mizan: TrialBalanceRow): number | null {
  const owed = linesOfAccounts(db, mizan.id, [odenecekVergi]).filter(({ accountName }) =>
    taxesNamedIn(accountName).has('kdv'),
  );
  return owed.length ? owed.reduce((sum, { creditTotalMinor }) => sum + creditTotalMinor, 0) : null;
}

type Muavin = NonNullable<BeyanMuavinGirdisi['muavin']>;
type Told = Pick<Muavin, 'toplamlar'> & Required<Pick<Muavin, 'tersKayitlar' | 'devralanAylar'>>;

/** A return's amount without what the month before carried on. */
const ownOf = ({ tutarMinor, devralinanMinor }: BeyanTutari): number =>
  (tutarMinor ?? 0) - (devralinanMinor ?? 0);

const isNear = (minor: number, other: number) => Math.abs(minor - other) <= ROUNDED_MINOR;

/**
 * Whether a month was netted to what its return leaves: then nothing was declared otherwise than it was booked. Null where no
 * account tells.
 */
function isNettedAlike(db: Db, { last, before }: OwnMonth, heldMinor: number, left: number): boolean | null {
  if (left > 0) return isNear(heldMinor, left);
  const owed = vatOwed(db, last);
  return owed === null ? null : isNear(owed - ((before && vatOwed(db, before)) ?? 0), -left);
}

/**
 * What a month has moved on the accounts that its VAT return tells; null where a later trial balance has less than the one
 * before. Turnovers also hold what was cancelled, on both sides: a balance doesn't, nor does what the month was netted to.
 */
function movedIn(db: Db, month: OwnMonth, returns: readonly BeyanTutari[]): Told | null {
  const { ay, last, before } = month;
  const [now, then] = [accountsOf(db, last), before ? accountsOf(db, before) : new Map<string, Account>()];
  const moved = (anaKod: string) => {
    const [own, earlier] = [now.get(anaKod) ?? NONE, then.get(anaKod) ?? NONE];
    const { bakiyeMinor } = own;
    const [borcMinor, alacakMinor] = [
      own.borcMinor - earlier.borcMinor,
      own.alacakMinor - earlier.alacakMinor,
    ];
    return { ay, anaKod, borcMinor, alacakMinor, bakiyeMinor };
  };
  const toplamlar = [...ACCOUNTS, ERTELENEN_KDV].map(moved);
  if (toplamlar.some(({ borcMinor, alacakMinor }) => borcMinor < 0 || alacakMinor < 0)) return null;
  const left = returns.find(({ kalanDevirMinor }) => kalanDevirMinor !== undefined)?.kalanDevirMinor;
  const carried = moved(devredenKdv);
  const [{ borcMinor: cancelledSales } = NONE] = toplamlar;
  const isAlike = left === undefined ? null : isNettedAlike(db, month, carried.bakiyeMinor, left);
  const tersKayitlar = returns.flatMap((beyan) => {
    const esleme = BEYAN_MUAVIN_ESLEMELERI.value.find(
      ({ beyanTuru, alan }) => beyanTuru === beyan.beyanTuru && alan === beyan.alan,
    );
    if (!esleme) return [];
    const { anaKod, yon } = esleme;
    const own = moved(anaKod);
    const total = tutarOf(own, yon);
    const declared = [beyan.tutarMinor ?? 0, ownOf(beyan)];
    const open = yon === 'borc' ? own.bakiyeMinor : -own.bakiyeMinor;
    const over = total - ownOf(beyan);
    // Of purchases that were cancelled nothing else tells; who deducts less than he might loses nothing but his own.
    const isUntold =
      anaKod === indirilecekKdv
        ? isAlike === null && !open
        : cancelledSales > 0 && isVatInLira(fromMinor(over), fromMinor(cancelledSales));
    const cancelled = [
      open > 0 ? total - open : 0,
      tutarOf(own, yon === 'borc' ? 'alacak' : 'borc'),
      isAlike || isUntold ? over : 0,
    ].find((minor) => minor > 0 && declared.some((each) => isNear(total - minor, each)));
    return cancelled ? { ay, anaKod, tutarMinor: cancelled } : [];
  });
  return { toplamlar, tersKayitlar, devralanAylar: carried.alacakMinor > 0 ? [ay] : [] };
}

/** What the month before has carried on, by its return or a saved calculation. */
function carriedInto(db: Db, companyId: string, ay: string): number | null {
  const known = oncekiKdvDevri(db, companyId, ay, { asFiled: true });
  return known && !known.kusur ? decimalToMinor(known.devreden) : null;
}

/** What the month before has carried on by its trial balance, once that was netted. */
function carriedBy(db: Db, before: TrialBalanceRow | null): number | null {
  const accounts = before && accountsOf(db, before);
  const isNetted =
    accounts && [indirilecekKdv, hesaplananKdv].every((code) => !accounts.get(code)?.bakiyeMinor);
  return isNetted ? (accounts.get(devredenKdv)?.bakiyeMinor ?? 0) : null;
}

/**
 * Of a company without a ledger, what its VAT returns are held against, and those of the months that its trial balances tell; null
 * where they tell none.
 */
export function booksOfBalances(
  db: Db,
  companyId: string,
  returns: readonly BeyanTutari[],
): { muavin: Muavin; beyanlar: BeyanTutari[] } | null {
  const declared = Map.groupBy(
    returns.filter(({ beyanTuru }) => beyanTuru === 'kdv1'),
    ({ ay }) => ay,
  );
  const told = monthlyBalances(db, companyId, [...declared.keys()]).flatMap((month) => {
    const own = (declared.get(month.ay) ?? []).map((beyan) =>
      beyan.alan === 'indirilecekMinor'
        ? { ...beyan, devralinanMinor: carriedInto(db, companyId, month.ay) ?? carriedBy(db, month.before) }
        : beyan,
    );
    const moved = movedIn(db, month, own);
    return moved ? { ...month, ...moved, beyanlar: own } : [];
  });
  const [latest] = told.toReversed();
  if (!latest) return null;
  const etiket = mizanKaynakEtiketi(latest.last);
  return {
    beyanlar: told.flatMap(({ beyanlar }) => beyanlar),
    muavin: {
      kaynak: src('mizan', latest.last.id, etiket, { table: 'trial_balances' }),
      etiket,
      aylar: told.map(({ ay }) => ay),
      toplamlar: told.flatMap(({ toplamlar }) => toplamlar),
      tersKayitlar: told.flatMap(({ tersKayitlar }) => tersKayitlar),
      devralanAylar: told.flatMap(({ devralanAylar }) => devralanAylar),
      hesaplar: ACCOUNTS,
      kesilenVergiAyri: false,
      damgaIcinde: false,
    },
  };
}
