// VAT is netted month by month: what one month carries forward never reduces what an earlier one had to pay.
import { postedCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, isUnder, linesUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { holdsTurnoversAlone } from '../../analiz/tablolar/lines/turnovers-alone.ts';
import { addDays } from '../../dates/iso-date.ts';
import { monthOf } from '../../dates/months.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { isVatInLira, VAT_RATES } from '../../sheets/vat-rates.ts';
import { formatTRY } from '../../text/display.ts';
import { compareText, foldChars } from '../../text/folding.ts';
import { isVatRefund, isWithheldVat, vatCarriedBy } from '../../vergi/kdv/carried.ts';
import {
  creditLessDebit,
  creditMovement,
  debitMovement,
  TURET_HESAPLAR,
  topla,
  turetYaprakSatirlari,
} from './accounts.ts';
import { type EstimatePeriod, turetEtiketi } from './estimate.ts';

const {
  devredenKdv,
  indirilecekKdv,
  digerIndirilecekKdv,
  hesaplananKdv,
  digerHesaplananKdv,
  odenecekVergi,
  sermaye,
  brutSatislar,
  satisIndirimleri,
} = TURET_HESAPLAR.value;

export const YUVARLAMA = defined(1, 'Defter ile beyanname kuruş yuvarlamasından ayrılabilir.', '2026-01-01');

export interface CarriedVat {
  tutar: Decimal;
  kaynak: SourceRef;
  /** The books never told their opening balances, so it may have been more. */
  enAz?: true;
  /** The month before wasn't netted yet, so an exporter may have asked some of it back. */
  enCok?: boolean;
}

export const carriedVat = (tutar: Decimal, label: string): CarriedVat => ({
  tutar,
  kaynak: src('mizan', devredenKdv, `${devredenKdv} Devreden KDV (${label})`, { amount: tutar }),
});

const carriedBy = (balances: readonly ParsedMizanLine[]): Decimal =>
  vatCarriedBy(turetYaprakSatirlari(balances));

/** What the previous period's trial balance carries forward at its end. */
export const oncekiDevredenKdv = (lines: readonly ParsedMizanLine[], label: string): CarriedVat =>
  carriedVat(carriedBy(lines), label);

/** What the period's own opening brings along. */
export const acilistakiKdv = (opening: readonly ParsedMizanLine[]): CarriedVat => ({
  ...carriedVat(carriedBy(opening), 'açılış kaydı'),
  enCok: !isNetted(turetYaprakSatirlari(opening)),
});

/**
 * What a trial balance opened with that has whole balances beside the period's own turnovers, as its capital proves. It was
 * printed later than the one before, whose VAT may have been netted or asked back since. Null where the turnovers may hold
 * the opening.
 */
export function openedWith(lines: readonly ParsedMizanLine[]): CarriedVat | null {
  const leaves = turetYaprakSatirlari(lines);
  const openingOf = (line: ParsedMizanLine) => debitNetOf(line).plus(creditLessDebit(line) ?? ZERO);
  const isApart = linesUnder(leaves, [sermaye]).some(
    (line) => creditLessDebit(line) && !openingOf(line).isZero() && !debitNetOf(line).isZero(),
  );
  if (!isApart) return null;
  const opening = leaves.map((line) => ({
    ...line,
    debitBalance: Decimal.max(openingOf(line), ZERO),
    creditBalance: Decimal.max(openingOf(line).neg(), ZERO),
  }));
  return carriedVat(vatCarriedBy(opening), 'mizanın kendi açılışı');
}

const OF_BUYERS = [digerIndirilecekKdv, hesaplananKdv, '136'];
const namedForBuyers = (leaves: readonly ParsedMizanLine[]) =>
  linesUnder(leaves, OF_BUYERS).filter(
    (line) => /tevkif/.test(foldChars(line.accountName)) && !isVatRefund(line),
  );

/** What buyers withhold stands on both sides of 391, where the netting of earlier months looks like sales. */
export const isReckonedForBuyers = (leaves: readonly ParsedMizanLine[]): boolean =>
  linesUnder(namedForBuyers(leaves), [hesaplananKdv]).some(({ creditTotal }) => creditTotal?.gt(0));

/**
 * What closed one of these accounts was no sale's; in an open month it is left out of the lines already.
 * What the seller himself reckons of such sales may have an account, too ("Tevkifatlı satışlar KDV"). It stands in credit until
 * it is netted; then its name tells, or that it has reckoned more than the others, of whose VAT buyers withhold a part.
 */
export function withheldOnAccounts(leaves: readonly ParsedMizanLine[]): Decimal {
  const reckoned = topla(leaves, [hesaplananKdv], creditMovement).tutar;
  const isOfBuyers = (line: ParsedMizanLine) => {
    const net = debitNetOf(line);
    const isOfSales =
      /tevkifatl/.test(foldChars(line.accountName)) || line.creditTotal?.times(2).gt(reckoned);
    return net.gt(0) || (net.isZero() && !isOfSales);
  };
  return sumOf(
    linesUnder(namedForBuyers(leaves), [hesaplananKdv, '136']).filter(
      (line) => !isUnder(line.accountCode, [hesaplananKdv]) || isOfBuyers(line),
    ),
    ({ accountCode, debitTotal = ZERO, creditTotal = ZERO }) =>
      isUnder(accountCode, [hesaplananKdv]) ? debitTotal.plus(Decimal.max(creditTotal, ZERO)) : debitTotal,
  );
}

/** What the estimate of the period before reckoned, and of which sales: its turnovers may hold an earlier opening. */
export interface CountedVat {
  calculated: Decimal;
  sales: Decimal;
}

const soldIn = (all: readonly ParsedMizanLine[]) =>
  topla(turetYaprakSatirlari(all), [brutSatislar], creditMovement).tutar;
const reckonedIn = (all: readonly ParsedMizanLine[]) =>
  vatTurnovers(turetYaprakSatirlari(all)).calculated.tutar.minus(
    withheldOnAccounts(turetYaprakSatirlari(all)),
  );

const ROUNDED_SHARE = defined(
  0.0005,
  'Faturalarda yuvarlanan KDV, satışların bu payını aşmaz.',
  '2026-01-01',
);

/** Sales of one rate bear exactly that. */
export const isOfOneRate = (vat: Decimal, sold: Decimal): boolean =>
  vat.gt(0) && isVatInLira(vat, sold, VAT_RATES, sold.times(ROUNDED_SHARE.value).toNumber());

/** The VAT on 391 that was still open, but for what buyers withheld of it. */
function openVat(before: readonly ParsedMizanLine[]): Decimal {
  const leaves = turetYaprakSatirlari(before);
  const withheld = sumOf(linesUnder(namedForBuyers(leaves), ['136']), debitNetOf);
  return topla(leaves, [hesaplananKdv], debitNetOf).tutar.abs().minus(withheld);
}

/** Whether the VAT that was open before was netted since; null where the sales aren't of one rate, which alone proves it. */
export function nettedBySales(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
): boolean | null {
  const [sold, reckoned, open] = [soldIn(lines), reckonedIn(lines), openVat(before)];
  const [isSince, isWithin] = [isOfOneRate(reckoned, sold), isOfOneRate(reckoned.minus(open), sold)];
  return isSince === isWithin ? null : isSince;
}

/**
 * December's VAT is netted before the next year is opened, though its trial balance was often printed earlier. Then an
 * account has moved less than its balance had been, or the sales alone explain what was reckoned.
 */
export function wasNettedSince(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
  counted: CountedVat | null = null,
): boolean {
  const now = vatTurnovers(turetYaprakSatirlari(lines));
  if (!now.okundu) return false;
  const [deductible, calculated] = [indirilecekKdv, hesaplananKdv].map((code) =>
    topla(turetYaprakSatirlari(before), [code], debitNetOf).tutar.abs(),
  ) as [Decimal, Decimal];
  if (deductible.isZero() && calculated.isZero()) return false;
  if (now.deductible.tutar.lt(deductible) || now.calculated.tutar.lt(calculated)) return true;
  const bySales = nettedBySales(lines, before);
  if (bySales !== null) return bySales;
  const then = counted ?? { calculated: reckonedIn(before), sales: soldIn(before) };
  if (then.sales.lte(0) || then.calculated.lte(0)) return false;
  const explained = then.calculated.times(soldIn(lines)).div(then.sales);
  return reckonedIn(lines).minus(explained).lt(openVat(before).div(2));
}

/** The balances as they are once their VAT is netted: 190 alone holds what is carried on. */
function netted(before: readonly ParsedMizanLine[]): ParsedMizanLine[] {
  const carried = carriedBy(before);
  const [held] = linesUnder(turetYaprakSatirlari(before), [devredenKdv]);
  return [
    ...linesUnder(turetYaprakSatirlari(before), [digerIndirilecekKdv, digerHesaplananKdv]),
    ...(held ? [{ ...held, debitBalance: carried, creditBalance: ZERO }] : []),
  ];
}

const VAT_ACCOUNTS = [devredenKdv, indirilecekKdv, digerIndirilecekKdv, hesaplananKdv, digerHesaplananKdv];

/**
 * The lines without the VAT with which their turnovers begin: the balances of the books before are no VAT of this period.
 * Null where an account of those can't be found.
 */
export function acilissizKdv(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
  counted: CountedVat | null = null,
): readonly ParsedMizanLine[] | null {
  // A capital raised within them doesn't say that they hold the opening.
  if (holdsTurnoversAlone(lines, before))
    return lines.filter(({ accountCode }) => !isUnder(accountCode, [sermaye]));
  const balances = wasNettedSince(lines, before, counted) ? netted(before) : turetYaprakSatirlari(before);
  const opened = new Map(
    balances
      .filter((line) => isUnder(line.accountCode, [...VAT_ACCOUNTS, odenecekVergi]) || isWithheldVat(line))
      .map((line): [string, Decimal] => [postedCode(line), debitNetOf(line)])
      .filter(([, balance]) => !balance.isZero()),
  );
  const found = new Set<string>();
  const own = lines.map((line) => {
    const opening = opened.get(postedCode(line));
    if (!opening) return line;
    found.add(postedCode(line));
    const side = opening.gt(0) ? 'debitTotal' : 'creditTotal';
    const isWithin = creditLessDebit(line)?.neg().equals(debitNetOf(line));
    return isWithin ? { ...line, [side]: line[side]?.minus(opening.abs()) } : line;
  });
  const isLost = (code: string) => !found.has(code) && isUnder(code, VAT_ACCOUNTS);
  return [...opened.keys()].some(isLost) ? null : own;
}

export const isNetted = (leaves: readonly ParsedMizanLine[]) =>
  [indirilecekKdv, hesaplananKdv].every((code) => topla(leaves, [code], debitNetOf).tutar.isZero());

/** Its balances are whole ones. */
export const hasOpening = (leaves: readonly ParsedMizanLine[]) =>
  linesUnder(leaves, [sermaye]).some((line) => !debitNetOf(line).isZero());

/** The turnovers hold the balances with which the accounts began, as the capital shows. */
export const beginsWithBalances = (leaves: readonly ParsedMizanLine[]): boolean =>
  linesUnder(leaves, [sermaye]).some(
    (line) => !debitNetOf(line).isZero() && creditLessDebit(line)?.neg().equals(debitNetOf(line)),
  );

/**
 * What a netted period hands on stands in 190 alone: the rest of its excess was asked back. Books without their opening, which
 * hold no capital either, only tell what 190 has changed by.
 */
export function kapanistakiDevreden(leaves: readonly ParsedMizanLine[], carried: Decimal): Decimal | null {
  if (!isNetted(leaves)) return null;
  const held = hasOpening(leaves)
    ? topla(leaves, [devredenKdv], debitNetOf).tutar
    : carried.minus(topla(leaves, [devredenKdv], creditLessDebit).tutar);
  return Decimal.max(held, ZERO);
}

/**
 * What a month's own trial balance tells of the VAT that was carried into it: what 190 held before its movements. Where
 * these are its whole balance, it still holds it before the month is netted; afterwards it holds what is carried on, which the
 * month's VAT alone doesn't explain. Null where it tells nothing.
 */
export function ayinDevraldigiKdv(
  lines: readonly ParsedMizanLine[],
  period: EstimatePeriod,
): CarriedVat | null {
  const leaves = turetYaprakSatirlari(lines);
  const [came, went] = [debitMovement, creditMovement].map((side) => topla(leaves, [devredenKdv], side));
  if (turetEtiketi(period).kapsam !== 'ay' || !came?.okundu || !went?.okundu) return null;
  const told = (amount: Decimal) => carriedVat(Decimal.max(amount, ZERO), 'ayın kendi mizanı');
  const held = topla(leaves, [devredenKdv], debitNetOf).tutar;
  const opened = held.minus(came.tutar).plus(went.tutar);
  if (opened.gt(0)) return told(opened);
  if (!isNetted(leaves)) return told(held);
  const { calculated, deductible } = vatTurnovers(withoutWithheld(leaves, period, null, ZERO).lines);
  const own = calculated.tutar.minus(deductible.tutar);
  if (held.gt(0)) {
    const carried = held.plus(own).plus(topla(leaves, [digerHesaplananKdv], creditMovement).tutar);
    // So much was asked back that nothing tells what of it had been carried into the month.
    return carried.lt(-YUVARLAMA.value) ? null : told(carried);
  }
  // Some move it to 191, which then holds it among the month's own: what became payable tells.
  const isWithin = linesUnder(leaves, [odenecekVergi]).some((line) => own.gt(0) && line.creditTotal?.eq(own));
  return isWithin ? null : told(Decimal.max(came.tutar, went.tutar));
}

/** What was at least carried into a month whose books, like all before them, were printed without their opening balances. */
export function enAzDevredenKdv(
  lines: readonly ParsedMizanLine[],
  period: EstimatePeriod,
  before: CarriedVat | null,
): CarriedVat | null {
  const [most] = [before, ayinDevraldigiKdv(lines, period)]
    .filter((carried) => carried !== null)
    .toSorted((a, b) => b.tutar.comparedTo(a.tutar));
  return most ? { ...most, enAz: true } : null;
}

/**
 * What several months may not have had to pay because it was carried into them. Whoever had some carried into them owed
 * no VAT then, so what became payable tells how much it was. Without an account of that it is no more than 190 gave, and
 * until the months are netted no more than it got.
 */
export function donemdeDevralinabilen(leaves: readonly ParsedMizanLine[]): Decimal {
  if (!isNetted(leaves)) return topla(leaves, [devredenKdv], debitMovement).tutar;
  const given = topla(leaves, [devredenKdv], creditMovement).tutar;
  const owed = linesUnder(leaves, [odenecekVergi]).filter(({ accountName }) =>
    taxesNamedIn(accountName).has('kdv'),
  );
  if (!owed.length) return given;
  const { calculated, deductible } = vatTurnovers(leaves);
  const told = calculated.tutar
    .minus(deductible.tutar)
    .plus(topla(leaves, [devredenKdv], debitNetOf).tutar)
    .minus(topla(owed, [odenecekVergi], creditMovement).tutar);
  return Decimal.min(Decimal.max(told, ZERO), given);
}

export interface Netted {
  odenecek: Decimal;
  devreden: Decimal;
}

export function netVat(calculated: Decimal, deductible: Decimal, carried: Decimal): Netted {
  const difference = calculated.minus(deductible).minus(carried);
  return { odenecek: Decimal.max(difference, ZERO), devreden: Decimal.max(ZERO.minus(difference), ZERO) };
}

/** What was reckoned and deducted; whoever only sells or only buys has one of the accounts. */
export function vatTurnovers(leaves: readonly ParsedMizanLine[]) {
  const reckoned = topla(leaves, [hesaplananKdv], creditMovement);
  const withheld = topla(leaves.filter(isWithheldVat), [digerIndirilecekKdv], (line) =>
    line.debitTotal?.neg(),
  );
  const calculated = {
    ...reckoned,
    tutar: reckoned.tutar.plus(withheld.tutar),
    kaynaklar: [...reckoned.kaynaklar, ...withheld.kaynaklar],
  };
  const deductible = topla(leaves, [indirilecekKdv], debitMovement);
  const accounts = [calculated, deductible].filter((account) => account.var);
  return { calculated, deductible, var: accounts.length > 0, okundu: accounts.every(({ okundu }) => okundu) };
}

export interface Refunds {
  /** What was asked back within the month, of its own excess or of the one carried into it. */
  refunded: Decimal;
  /** Of earlier refunds, what wasn't given and is deducted again, and what a company that was taken over had carried on. */
  refused: Decimal;
}

export interface MonthlyTrialBalance extends Partial<Refunds> {
  donem: EstimatePeriod;
  lines: readonly ParsedMizanLine[];
}

export const refusedWithin = (months: readonly MonthlyTrialBalance[]): Decimal =>
  sumOf(months, ({ refused = ZERO }) => refused);

/** Why the months can't be netted one by one: a clause that ends in "için". */
type Obstacle = { neden: string };

export function aylikKapsam(
  period: EstimatePeriod,
  monthly: readonly MonthlyTrialBalance[],
): MonthlyTrialBalance[] | Obstacle {
  if (!monthly.length) return { neden: 'dönemin aylık mizanları bulunmadığı için' };
  const months = monthly.toSorted((a, b) => compareText(a.donem.startDate, b.donem.startDate));
  let expected = period.startDate;
  for (const { donem } of months) {
    // The last one may not be over yet.
    const isOne =
      turetEtiketi(donem).kapsam === 'ay' ||
      (donem.endDate === period.endDate && donem.startDate === `${monthOf(donem.endDate)}-01`);
    if (donem.startDate !== expected || !isOne)
      return { neden: 'aylık mizanlar dönemi ay ay ve boşluksuz kapsamadığı için' };
    expected = addDays(donem.endDate, 1);
  }
  return months.at(-1)?.donem.endDate === period.endDate
    ? months
    : { neden: 'aylık mizanlar dönemin son ayına kadar ulaşmadığı için' };
}

/** What the month's netting made payable. Last month's VAT, which is paid meanwhile, may stand in the totals as their opening. */
function madePayable(leaves: readonly ParsedMizanLine[], period: EstimatePeriod): Decimal {
  const ofVat = leaves.filter(({ accountName }) => taxesNamedIn(accountName).has('kdv'));
  const left = topla(ofVat, [odenecekVergi], debitNetOf).tutar.neg();
  const holdsOpening =
    turetEtiketi(period).kapsam === 'ay' &&
    hasOpening(leaves) &&
    topla(ofVat, [odenecekVergi], creditLessDebit).tutar.equals(left);
  return holdsOpening ? Decimal.max(left, ZERO) : topla(ofVat, [odenecekVergi], creditMovement).tutar;
}

/** What a month's books made payable, once it is netted; null where they don't tell. */
export function payableOnceNetted(
  leaves: readonly ParsedMizanLine[],
  period: EstimatePeriod,
): Decimal | null {
  const owed = turetEtiketi(period).kapsam === 'ay' && isNetted(leaves) && madePayable(leaves, period);
  return owed && !owed.isZero() ? owed : null;
}

/**
 * By how much a netted month may have changed what 190 holds. Totals that begin with its opening tell it against what was
 * carried into the month, or by what 190 gave: some take all out and put the rest back. None where neither is known.
 */
function changesOfCarried(leaves: readonly ParsedMizanLine[], carried: Decimal | null): Decimal[] {
  const moved = topla(leaves, [devredenKdv], creditLessDebit).tutar.neg();
  if (!hasOpening(leaves)) return [moved];
  const held = Decimal.max(topla(leaves, [devredenKdv], debitNetOf).tutar, ZERO);
  if (carried) return [held.minus(carried)];
  const given = topla(leaves, [devredenKdv], creditMovement).tutar;
  return given.isZero() && !moved.isZero() ? [] : [given.neg(), held.minus(given)];
}

/** VAT of deliveries for export, of which nothing tells how much was deferred. */
export function isDeferring(leaves: readonly ParsedMizanLine[]): boolean {
  const others = leaves.filter((line) => !isWithheldVat(line));
  return [debitMovement, creditMovement].some(
    (side) => !topla(others, [digerIndirilecekKdv, digerHesaplananKdv], side).tutar.isZero(),
  );
}

/**
 * The lines without the VAT that buyers withheld, where a seller reckons an invoice's whole VAT and books theirs on a
 * receivable or on both sides of 391. Once they are netted, his books tell how much it was: what they made payable and carry on
 * falls short of what 391, 191 and the VAT that was carried into them leave. Where that isn't known, it is no more than 190 gave.
 * What the month asked back is carried on no more, either.
 */
export function withoutWithheld(
  leaves: readonly ParsedMizanLine[],
  period: EstimatePeriod,
  carried: Decimal | null,
  refunded: Decimal,
) {
  const nothing = { lines: leaves, withheld: ZERO };
  const named = namedForBuyers(leaves);
  const { calculated, deductible, okundu } = vatTurnovers(leaves);
  const [vat] = linesUnder(leaves, [hesaplananKdv]);
  if (!vat || !okundu || isDeferring(leaves)) return nothing;
  const without = (withheld: Decimal) => ({
    lines: [
      ...leaves,
      { ...vat, debitTotal: ZERO, debitBalance: ZERO, creditBalance: ZERO, creditTotal: withheld.neg() },
    ],
    withheld,
  });
  const ofAccounts = withheldOnAccounts(leaves);
  if (!isNetted(leaves)) return ofAccounts.gt(0) ? without(ofAccounts) : nothing;
  const owed = madePayable(leaves, period);
  const explained = sumOf(named, ({ debitTotal = ZERO, creditTotal = ZERO }) => debitTotal.plus(creditTotal));
  const ways = [ZERO, refunded].flatMap((back) =>
    changesOfCarried(leaves, carried).map((change) => ({
      change,
      short: calculated.tutar.minus(deductible.tutar).minus(owed).plus(change).plus(back),
    })),
  );
  const { change, short } =
    ways.find((way) => way.short.minus(ofAccounts).abs().lte(YUVARLAMA.value)) ?? ways[0] ?? {};
  // Returned sales fall short, too, and so does VAT that was made payable on an account without a name: then the accounts
  // themselves tell.
  // Where no sale came back, nothing but what buyers withheld is left to explain it.
  const isAllSold =
    topla(leaves, [brutSatislar], creditMovement).tutar.gt(0) &&
    topla(leaves, [brutSatislar, satisIndirimleri], debitMovement).tutar.isZero();
  const taxes = linesUnder(leaves, [odenecekVergi]);
  const isOneAccount = taxes.length > 0 && taxes.every(({ accountName }) => !taxesNamedIn(accountName).size);
  const isTold = named.length
    ? short?.lte(explained) && (owed.gt(0) || (!isOneAccount && !change?.isZero()))
    : isAllSold && owed.gt(0);
  const withheld = isTold ? short : ofAccounts;
  if (!withheld || withheld.lte(YUVARLAMA.value)) return nothing;
  // Some note on both sides of 391 what they never reckoned; a receivable holds nothing but what 391 did.
  const isReceivable = named.length > 0 && named.every((line) => !isUnder(line.accountCode, [hesaplananKdv]));
  if (short?.plus(YUVARLAMA.value).lt(withheld)) return isReceivable ? without(ofAccounts) : nothing;
  return without(withheld);
}

interface MonthlyNetting extends Netted {
  kaynaklar: SourceRef[];
  hesaplananToplam: Decimal;
  aySayisi: number;
}

export function aylikNetlestir(
  months: readonly MonthlyTrialBalance[],
  opening: CarriedVat | null,
): MonthlyNetting | Obstacle {
  const result: MonthlyNetting = {
    odenecek: ZERO,
    devreden: opening?.tutar ?? ZERO,
    kaynaklar: opening ? [opening.kaynak] : [],
    hesaplananToplam: ZERO,
    aySayisi: months.length,
  };
  for (const { donem, lines, refunded = ZERO, refused = ZERO } of months) {
    const { calculated, deductible, okundu } = vatTurnovers(turetYaprakSatirlari(lines));
    if (!okundu)
      return { neden: `${turetEtiketi(donem).label} mizanında 391 ya da 191 hareketi okunamadığı için` };
    const { odenecek, devreden } = netVat(
      calculated.tutar,
      deductible.tutar,
      result.devreden.minus(refunded).plus(refused),
    );
    result.odenecek = result.odenecek.plus(odenecek);
    result.devreden = devreden;
    result.hesaplananToplam = result.hesaplananToplam.plus(calculated.tutar);
    result.kaynaklar.push(...calculated.kaynaklar, ...deductible.kaynaklar);
  }
  return result;
}

/** Whether netting several months at once gives what netting each of them would, by the traces of their closings. */
export function donemNetlestir(
  leaves: readonly ParsedMizanLine[],
  { devreden }: Netted,
): { yontem: 'ceyrek_kesin' | 'ceyrek_alt_sinir'; note: string } {
  const hasDebits = (code: string) => !topla(leaves, [code], debitMovement).tutar.isZero();
  const closedMonthly = hasDebits(hesaplananKdv);
  // The last month isn't netted yet, and carries on what none of the earlier ones may deduct.
  const isLeftOver = topla(leaves, [indirilecekKdv, hesaplananKdv], debitNetOf).tutar.gt(0);
  if (closedMonthly && !isLeftOver && !hasDebits(devredenKdv))
    return {
      yontem: 'ceyrek_kesin',
      note: 'Dönem tek seferde netleştirildi: 391’de aylık kapanış hareketi var ve 190’a dönem içinde devreden yazılmamış; her ay hesaplanan ≥ indirilecek; çeyrek netleştirme aylıkla aynıdır.',
    };
  const closing = topla(leaves, [devredenKdv], debitNetOf).tutar;
  const excess = closing.minus(devreden);
  const hint =
    closedMonthly && excess.gt(0)
      ? ` 190 dönem sonu bakiyesi (${formatTRY(closing)}) ile hesaplanan devreden (${formatTRY(devreden)}) arasındaki ${formatTRY(excess)} fark, dönem içinde oluşan devredenin tahminidir; ödenecek ve devreden KDV yaklaşık bu tutar kadar daha yüksek olabilir.`
      : '';
  return {
    yontem: 'ceyrek_alt_sinir',
    note: `Aylık netleştirme yapılamadı; çeyrek içinde devreden oluştuysa ödenecek ve devreden KDV aynı tutar kadar daha yüksektir (bu tutarlar alt sınırdır).${hint}`,
  };
}
