// What the trial balances that a company loads month by month tell of its taxes: a month is what one of them adds to the one before.
import {
  BEYAN_MUAVIN_ESLEMELERI,
  type BeyanMuavinGirdisi,
  type BeyanTutari,
  ERTELENEN_KDV,
  HAKEDISLER,
  SORUMLU_KDV,
} from '#engine/karsilastirma/beyan-muavin.ts';
import { type Hareket, tutarOf } from '#engine/karsilastirma/kind.ts';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import {
  damgaIcindeMi,
  kesilenVergiHesabiMi,
  withheldDutyAmong,
} from '#shared/beyanname/estimates/withholding.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthSpan } from '#shared/dates/span.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { isVatInLira } from '#shared/sheets/vat-rates.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { correctedUploads, correctedUploadText } from '../analiz/runs/corrected-uploads.ts';
import type { Db } from '../db/connection.ts';
import { heldPeriod } from '../db/stores/analiz/held-period.ts';
import {
  lacksFirstTurnovers,
  periodBefore,
  turnoversBeginOn,
  turnoversGoOnFrom,
} from '../db/stores/analiz/own-turnovers.ts';
import { hasMovementTotals, linesOfAccounts } from '../db/stores/analiz/trial-balance-lines.ts';
import { mainAccountLines } from '../db/stores/analiz/trial-balance-sums.ts';
import { guncelMizan, type TrialBalanceRow } from '../db/stores/analiz/trial-balances.ts';
import { currencyDoubtOf, heldBooks } from '../db/stores/belge/journal-opening.ts';
import { knownUntilWritten } from '../db/stores/known-until-written.ts';
import { companyYears } from '../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../db/stores/sirket/periods.ts';
import { oncekiKdvDevri } from '../vergi/girdiler/saved.ts';
import { mizanKaynakEtiketi } from './books.ts';

const { devredenKdv, indirilecekKdv, hesaplananKdv, odenecekVergi } = TURET_HESAPLAR.value;
const SALES = '600';
/** Many debit returned goods to the sales themselves. */
const RETURNED_SALES = ['600', '601', '602', '610', '611', '612'];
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

/** The trial balance of a return's month or quarter, and the one before that it goes on from; none for the first of both. */
interface OwnMonth {
  /** As the return names it. */
  ay: string;
  last: TrialBalanceRow;
  before: TrialBalanceRow | null;
  /** The one before as it was until it was corrected, where nothing proves which of both the last goes on from. */
  formerly?: TrialBalanceRow;
  /** Whose debts the accounts of a first month opened with. */
  closed: TrialBalanceRow | null;
}

/** Which trial balances the months or quarters of some returns are told by. */
export function monthlyBalances(db: Db, companyId: string, labels: readonly string[]): OwnMonth[] {
  const told = turnoversOf(db, companyId);
  const { beganOn } = companyYears(db, companyId);
  return labels.flatMap((ay): OwnMonth | [] => {
    const months = monthsOfPeriod(ay);
    const [from, to] = [monthSpan(months[0] ?? ay).from, monthSpan(months.at(-1) ?? ay).to];
    const ending = told.filter((one) => one.to === to);
    const alone = ending.find((one) => one.from === from || (one.from > from && one.from === beganOn));
    if (alone) {
      const closed = periodBefore(db, { companyId, startDate: from })?.mizan ?? null;
      return { ay, last: alone.mizan, before: null, closed };
    }
    const pairs = ending.flatMap((last) => {
      const before = told.find((one) => one.from === last.from && one.to === addDays(from, -1));
      return before
        ? { ay, last: last.mizan, ...goneOnFrom(db, last.mizan, before.mizan), closed: null }
        : [];
    });
    return pairs[0] ?? [];
  });
}

/** A month that was corrected and loaded anew has more than the next one went on from. */
function goneOnFrom(
  db: Db,
  last: TrialBalanceRow,
  before: TrialBalanceRow,
): Pick<OwnMonth, 'before' | 'formerly'> {
  const corrected = correctedUploads(db, last).find(({ is }) => is.id === before.id);
  if (!corrected) return { before };
  return corrected.isLacking ? { before: corrected.was } : { before, formerly: corrected.was };
}

/** Of both readings the one that its return bears out. */
function likelier<Told>(
  { formerly, ...month }: OwnMonth,
  tell: (month: OwnMonth) => Told | null,
  offOf: (told: Told) => number,
): Told | null {
  const now = tell(month);
  const then = formerly ? tell({ ...month, before: formerly }) : null;
  return then !== null && (now === null || offOf(then) < offOf(now)) ? then : now;
}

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
type Told = Pick<Muavin, 'toplamlar'> &
  Required<Pick<Muavin, 'tersKayitlar' | 'geriAlinanKdv' | 'devralanAylar'>>;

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
  const toplamlar = [...ACCOUNTS, ERTELENEN_KDV, HAKEDISLER].map(moved);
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
  // The VAT of goods that came back or of a discount is declared on the other side, also where it was taken off its own account.
  const returned = fromMinor(RETURNED_SALES.reduce((sum, code) => sum + moved(code).borcMinor, 0));
  const isClosed = [indirilecekKdv, hesaplananKdv].every((code) => isNear(moved(code).bakiyeMinor, 0));
  const geriAlinanKdv = returns.flatMap((beyan) => {
    const { alan, devralinanMinor } = beyan;
    if (alan === 'matrahMinor' || devralinanMinor === null || isAlike === false) return [];
    const [own, anaKod, yon] =
      alan === 'indirilecekMinor'
        ? ([moved(indirilecekKdv).borcMinor, hesaplananKdv, 'borc'] as const)
        : ([moved(hesaplananKdv).alacakMinor, indirilecekKdv, 'alacak'] as const);
    const [tutarMinor, backMinor] = [ownOf(beyan) - own, tutarOf(moved(anaKod), yon)];
    if (tutarMinor <= ROUNDED_MINOR || tutarMinor > backMinor) return [];
    const ofSales = anaKod === hesaplananKdv ? returned : ZERO;
    const isProven = isAlike
      ? isClosed || ofSales.gt(0)
      : isNear(tutarMinor, backMinor) || isVatInLira(fromMinor(tutarMinor), ofSales);
    return isProven ? { ay, anaKod, tutarMinor, iadeMi: true } : [];
  });
  return { toplamlar, tersKayitlar, geriAlinanKdv, devralanAylar: carried.alacakMinor > 0 ? [ay] : [] };
}

/** By how much returns differ from what their accounts have moved. */
const declaredOtherwise = (returns: readonly BeyanTutari[], toplamlar: Told['toplamlar']): number =>
  returns.reduce((sum, beyan) => {
    const of = BEYAN_MUAVIN_ESLEMELERI.value.find(
      ({ beyanTuru, alan }) => beyanTuru === beyan.beyanTuru && alan === beyan.alan,
    );
    const moved = toplamlar.find(({ anaKod }) => anaKod === of?.anaKod);
    return of && moved && beyan.tutarMinor !== null
      ? sum + Math.abs(ownOf(beyan) - tutarOf(moved, of.yon))
      : sum;
  }, 0);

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

/** The returns whose tax stands on sub-accounts of 360 that are named for it. */
const ON_NAMED_ACCOUNTS: ReadonlyMap<string, (accountName: string) => boolean> = new Map([
  ['muhtasar', kesilenVergiHesabiMi],
  ['kdv2', (accountName) => taxesNamedIn(accountName).has('kdv2')],
]);

/** What the sub-accounts of 360 with such names hold; null where a trial balance has no sub-accounts. */
function owedOn(db: Db, mizan: TrialBalanceRow, isNamed: (accountName: string) => boolean): Account | null {
  const lines = linesOfAccounts(db, mizan.id, [odenecekVergi]);
  if (lines.some(({ accountCode }) => accountCode.trim() === odenecekVergi)) return null;
  return lines
    .filter(({ accountName }) => isNamed(accountName))
    .reduce(
      (sum, line) => ({
        borcMinor: sum.borcMinor + line.debitTotalMinor,
        alacakMinor: sum.alacakMinor + line.creditTotalMinor,
        bakiyeMinor: sum.bakiyeMinor + line.debitBalanceMinor - line.creditBalanceMinor,
      }),
      NONE,
    );
}

/**
 * What was withheld in a return's months; null where nothing tells what was owed before them. More debits than that paid take
 * back what was withheld, or move it to the account from which it is paid.
 */
function withheldIn(
  db: Db,
  { last, before, closed }: OwnMonth,
  isNamed: (accountName: string) => boolean,
  declaredMinor: number,
): number | null {
  const now = owedOn(db, last, isNamed);
  const earlier = before ?? closed;
  const then = earlier ? owedOn(db, earlier, isNamed) : NONE;
  if (!now || !then) return null;
  const owed = Math.max(-then.bakiyeMinor, 0);
  // Some turnovers of a first month hold what its accounts opened with.
  const isOpened = isNear(now.borcMinor - now.alacakMinor, now.bakiyeMinor);
  const credited = now.alacakMinor - (before ? then.alacakMinor : isOpened ? owed : 0);
  const debited = now.borcMinor - (before ? then.borcMinor : 0);
  if (credited < 0 || debited < 0 || (!earlier && debited > 0)) return null;
  const kept = credited - Math.max(debited - owed, 0);
  return Math.abs(kept - declaredMinor) < Math.abs(credited - declaredMinor) ? kept : credited;
}

/** The returns of withheld taxes whose months the trial balances tell, with what they tell of them. */
function withheldTaxes(db: Db, companyId: string, returns: readonly BeyanTutari[]) {
  const declared = returns.filter(({ beyanTuru }) => ON_NAMED_ACCOUNTS.has(beyanTuru));
  const months = new Map(
    monthlyBalances(db, companyId, [...new Set(declared.map(({ ay }) => ay))]).map((month) => [
      month.ay,
      month,
    ]),
  );
  return declared.flatMap((beyan) => {
    const { ay, beyanTuru, tutarMinor } = beyan;
    const month = months.get(ay);
    const isNamed = ON_NAMED_ACCOUNTS.get(beyanTuru);
    if (!month || !isNamed) return [];
    const names = linesOfAccounts(db, month.last.id, [odenecekVergi]).map(({ accountName }) => accountName);
    const declaredMinor = tutarMinor ?? 0;
    const alacakMinor = names.some(isNamed)
      ? likelier(
          month,
          (read) => withheldIn(db, read, isNamed, declaredMinor),
          (minor) => Math.abs(minor - declaredMinor),
        )
      : null;
    if (alacakMinor === null) return [];
    const anaKod = beyanTuru === 'kdv2' ? SORUMLU_KDV : odenecekVergi;
    return {
      beyan,
      last: month.last,
      toplam: { ay, anaKod, borcMinor: 0, alacakMinor },
      damga: { ay, borcMinor: 0, alacakMinor: withheldIn(db, month, withheldDutyAmong(names), 0) ?? 0 },
      damgaIcinde: damgaIcindeMi(names),
    };
  });
}

/**
 * Of a company without a ledger, what its returns are held against, and those of the months that its trial balances tell; null
 * where they tell none.
 */
export function booksOfBalances(
  db: Db,
  companyId: string,
  returns: readonly BeyanTutari[],
): { muavin: Muavin; beyanlar: BeyanTutari[]; notlar: string[] } | null {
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
    const moved = likelier(
      month,
      (read) => movedIn(db, read, own),
      ({ toplamlar }) => declaredOtherwise(own, toplamlar),
    );
    return moved ? { ...month, ...moved, beyanlar: own } : [];
  });
  const withheld = withheldTaxes(db, companyId, returns);
  const latest = told.at(-1) ?? withheld.at(-1);
  if (!latest) return null;
  const etiket = mizanKaynakEtiketi(latest.last);
  const read = new Map([...told, ...withheld].map(({ last }) => [last.id, last]));
  return {
    notlar: [...read.values()].flatMap((mizan) => correctedUploadText(db, mizan) ?? []),
    beyanlar: [...told.flatMap(({ beyanlar }) => beyanlar), ...withheld.map(({ beyan }) => beyan)],
    muavin: {
      kaynak: src('mizan', latest.last.id, etiket, { table: 'trial_balances' }),
      etiket,
      aylar: [...told.map(({ ay }) => ay), ...withheld.map(({ beyan }) => beyan.ay)],
      toplamlar: [...told.flatMap(({ toplamlar }) => toplamlar), ...withheld.map(({ toplam }) => toplam)],
      tersKayitlar: told.flatMap(({ tersKayitlar }) => tersKayitlar),
      geriAlinanKdv: told.flatMap(({ geriAlinanKdv }) => geriAlinanKdv),
      devralanAylar: told.flatMap(({ devralanAylar }) => devralanAylar),
      hesaplar: [...ACCOUNTS, odenecekVergi, SORUMLU_KDV],
      kesilenVergiAyri: true,
      damgaVergisi: withheld.map(({ damga }) => damga),
      damgaIcinde: withheld.some(({ damgaIcinde }) => damgaIcinde),
    },
  };
}
