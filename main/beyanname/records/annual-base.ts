// Whether an annual return's base holds what may not be deducted, and takes off no more losses than it may.
import { namesKkeg } from '#shared/analiz/accounts/kkeg-name.ts';
import { lowersNoProfit } from '#shared/analiz/defter/fines.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { atOnce } from '#shared/data/steps.ts';
import { sumsOfSome } from '#shared/data/sums-of-some.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isStaffProvision, OWED_ONE_DAY } from '#shared/vergi/kkeg.ts';
import { YEARS_OF_LOSS } from '#shared/vergi/past-losses.ts';
import type { Db } from '../../db/connection.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { companyYears, namedFiscalYear, taxQuartersOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import {
  linesUnder,
  type MizanSatiri,
  mizanSatirlari,
  notDeductibleIn,
  RESULT_AND_MEMO,
} from '../../vergi/girdiler/analysis.ts';
import { lossesBefore, lossGround } from '../../vergi/girdiler/past-losses.ts';
import { unpaidPremiums } from '../../vergi/girdiler/unpaid-premiums.ts';
import { yearReliefs } from '../../vergi/girdiler/year-reliefs.ts';
import { type BookedYear, bookedYear } from './booked-profit.ts';
import { corporateLosses, type KnownLoss } from './past-losses.ts';
import { returnsOf } from './provisional-tax.ts';

/** Some programs print whole lira. */
const ROUNDED_MINOR = 100_00;
/** Returns round their kuruş. */
const SAME_MINOR = 100;
const isSame = (one: number, other: number) => Math.abs(one - other) <= SAME_MINOR;
const tl = formatMoneyMinor;

/** What the last provisional return has added to the profit of the whole year. */
function addedByQuarters(db: Db, { companyId, periodLabel, periodId }: DeclarationRow): Decimal {
  const quarters = taxQuartersOfYear(db, companyId, Number(periodLabel), periodId);
  const last = returnsOf(db, companyId, quarters).find(({ quarter }) => quarter === quarters.at(-1));
  const { matrahMinor = 0, ticariKarMinor = matrahMinor } = last?.totals ?? {};
  return Decimal.max(fromMinor(matrahMinor - ticariKarMinor), ZERO);
}

const isSurely = (name: string) => isStaffProvision(name) || namesKkeg(name) || lowersNoProfit(name);

/** The costs that surely may not be deducted, account by account, the largest first. */
export const surelyIn = (lines: readonly MizanSatiri[]): number[] =>
  lines
    .flatMap(({ ad, net }) => (isSurely(ad) && net.gt(0) ? decimalToMinor(net) : []))
    .toSorted((one, other) => other - one);

/**
 * What surely may not be deducted: accounts are named for it, or the last quarter's return has added it. Provisions for the staff
 * are netted by some with what was paid of earlier ones.
 */
export function surelyNotDeductible(lines: readonly MizanSatiri[], addedBefore: () => Decimal): number {
  const paid = topla(OWED_ONE_DAY.flatMap((account) => linesUnder(lines, account).map(({ borc }) => borc)));
  const groups = notDeductibleIn(lines);
  const named = groups.map(({ lines: own }) => {
    const sumOf = (is: (name: string) => boolean) => topla(own.flatMap(({ ad, net }) => (is(ad) ? net : [])));
    const costs = sumOf((name) => !isStaffProvision(name) && isSurely(name));
    return costs.plus(Decimal.max(sumOf(isStaffProvision).minus(paid), ZERO));
  });
  const all = Decimal.max(ZERO, ...groups.map(({ total }) => total));
  const most = Decimal.max(ZERO, ...named);
  return decimalToMinor(all.gt(most) ? Decimal.max(most, Decimal.min(all, addedBefore())) : most);
}

export const linesOf = (
  db: Db,
  { companyId }: DeclarationRow,
  { runId }: Pick<BookedYear, 'runId'>,
): readonly MizanSatiri[] =>
  mizanSatirlari(db, companyId, [...RESULT_AND_MEMO, '580', '591'], { runId })?.satirlar ?? [];

/** The premiums that the tax tools tell as not paid, for a return that may lack them. */
export function premiumsOwed(
  db: Db,
  { companyId }: DeclarationRow,
  runId: string,
): { minor: number; text: string } | null {
  const books = mizanSatirlari(db, companyId, RESULT_AND_MEMO, { runId });
  const owed = books && atOnce(unpaidPremiums(db, companyId, books.run, books.satirlar));
  return owed?.isLikely ? { minor: decimalToMinor(owed.late), text: owed.text } : null;
}

/** Why a return taxes too little: it adds less than the books tell as not deductible (KVK md. 11). */
export function costsLeftOut(db: Db, row: DeclarationRow): string | null {
  const { ticariKarMinor, kkegMinor, matrahMinor } = storedTotals(row);
  if ((kkegMinor ?? matrahMinor) === undefined) return null;
  const booked = bookedYear(db, row);
  if (!booked) return null;
  const profit = ticariKarMinor ?? booked.minor;
  // A base that is the profit itself has had nothing added.
  const isProfit = matrahMinor !== undefined && Math.abs(matrahMinor - profit) < ROUNDED_MINOR;
  const added = kkegMinor ?? (isProfit ? 0 : undefined);
  if (added === undefined) return null;
  const lines = linesOf(db, row, booked);
  const named = surelyNotDeductible(lines, () => addedByQuarters(db, row));
  // Some profits hold it already.
  const whole = booked.minor + named;
  const lacking = Math.min(named - added, whole - profit - added, whole - (matrahMinor ?? 0));
  // Where the books lack a cost, only a return that starts from their very profit tells that this doesn't hold it.
  const isTheirs = ticariKarMinor !== undefined && Math.abs(ticariKarMinor - booked.minor) < ROUNDED_MINOR;
  if (!isTheirs && booked.lacksCost()) return null;
  const owed = premiumsOwed(db, row, booked.runId);
  const sums = [named, ...notDeductibleIn(lines).map(({ total }) => decimalToMinor(total))];
  // Whoever adds a good part of them has reckoned them himself.
  const lacksPremiums =
    owed &&
    (added * 2 < owed.minor || sums.some((sum) => Math.abs(added - sum) < ROUNDED_MINOR)) &&
    Math.min(whole - profit - added, whole - (matrahMinor ?? 0)) + owed.minor > ROUNDED_MINOR;
  const premiums = lacksPremiums
    ? `${owed.text} Beyannamede ${tl(added)} kanunen kabul edilmeyen gider var; prim eklenmemiş, matrah eksik görünüyor.`
    : null;
  if (lacking < ROUNDED_MINOR) return premiums;
  const doubt = lines.find((line) => line.doubt)?.doubt;
  const told = `Defterde ${tl(named)} kanunen kabul edilmeyen gider var, beyannamede ${tl(added)} eklenmiş: matrah ${tl(lacking)} eksik görünüyor (KVK md. 11). Kayıtlar doğruysa düzeltme beyannamesi verin; kendiliğinden verilirse pişmanlıktan yararlanılabilir (VUK md. 371).`;
  return [told, doubt, premiums].filter(Boolean).join(' ');
}

/** What a return takes off again, or with what isn't deductible: one of the losses whole, or all since one of them. */
const wholeOf = (losses: readonly KnownLoss[]): number[] =>
  losses.flatMap((loss, index) =>
    (['bookedMinor', 'declaredMinor'] as const).flatMap((as) => [
      loss[as],
      losses.slice(index).reduce((sum, one) => sum + one[as], 0),
    ]),
  );

/** Why less is left of the known losses than the balance sheet may still hold. */
const whySpent = (losses: readonly KnownLoss[]): string[] =>
  losses.flatMap(({ year, bookedMinor, declaredMinor, usedMinor }) => [
    ...(bookedMinor > declaredMinor + SAME_MINOR
      ? [
          `${year} yılının ${tl(bookedMinor)} zararından ${tl(declaredMinor)} beyan edilmiş, kanunen kabul edilmeyen giderler düşülmez`,
        ]
      : []),
    ...(usedMinor ? [`${year} zararının ${tl(usedMinor)} tutarını sonraki yılların kazancı kullanmış`] : []),
  ]);

/** The years before one of which a loss may still be taken off, as far as the company had them. */
function yearsOfLoss(db: Db, companyId: string, year: number): number[] {
  const { beganOn } = companyYears(db, companyId);
  return Array.from({ length: YEARS_OF_LOSS }, (_, index) => year - 1 - index).filter(
    (of) => !beganOn || namedFiscalYear(db, companyId, of).endDate >= beganOn,
  );
}

export function lossesTakenOff(db: Db, row: DeclarationRow): string | null {
  const year = Number(row.periodLabel);
  const { endDate } = namedFiscalYear(db, row.companyId, year, row.periodId);
  const booked = bookedYear(db, row);
  const tellsProfit = storedTotals(row).ticariKarMinor !== undefined;
  const wrong = wrongLosses(db, row, {
    year,
    endDate,
    lines: booked ? linesOf(db, row, booked) : [],
    trialBalanceId: booked?.trialBalanceId,
    bookedMinor: tellsProfit || booked?.lacksCost() ? undefined : booked?.minor,
  });
  const isLast = wrong?.isUnused ? ' Sonraki yıllara kalmaz; beyannameyi denetleyip düzeltin.' : '';
  return wrong && `${wrong.text}${isLast}`;
}

interface LossBooks {
  year: number;
  /** The last day of the return's months. */
  endDate: string;
  lines: readonly MizanSatiri[];
  trialBalanceId: string | undefined;
  /** The profit of the books, for a return that tells only its base. */
  bookedMinor?: number | undefined;
}

interface LossFault {
  text: string;
  /** It takes off less than it may. */
  isUnused?: true;
}

/** Why a return takes off other losses than it may: they are too old or forgotten, or a return was corrected since (KVK md. 9). */
export function wrongLosses(
  db: Db,
  row: DeclarationRow,
  { year, endDate, lines, trialBalanceId, bookedMinor }: LossBooks,
): LossFault | null {
  const { companyId, periodLabel, periodId } = row;
  const { matrahMinor: base, kkegMinor, ticariKarMinor } = storedTotals(row);
  const profit = ticariKarMinor ?? (base ? bookedMinor : undefined);
  if (profit === undefined || base === undefined || profit + (kkegMinor ?? 0) <= 0) return null;
  const notDeductible = () =>
    decimalToMinor(Decimal.max(ZERO, ...notDeductibleIn(lines).map(({ total }) => total)));
  const taken = profit + (kkegMinor ?? notDeductible()) - base;
  const hasLost = listDeclarations(db, { companyId, kinds: ['kurumlar'], statuses: ['verildi'] }).some(
    (other) => Number(other.periodLabel) < year && (storedTotals(other).ticariKarMinor ?? 0) < 0,
  );
  const [earlier, last] = ['580', '591'].map((account) =>
    decimalToMinor(topla(linesUnder(lines, account).map(({ net }) => net))),
  ) as [number, number];
  if (!hasLost && earlier + last <= 0) return null;
  const asked = { companyId, year, periodId };
  const ground = atOnce(lossGround(db, asked));
  const now = corporateLosses(db, asked, ground);
  const was = corporateLosses(db, asked, ground, row).leftMinor;
  const may = now.leftMinor;
  const reliefs = decimalToMinor(
    atOnce(yearReliefs(db, { companyId, periodId }, year, endDate)).plus(
      trialBalanceId ? exemptDividends(mainAccountLines(db, trialBalanceId)) : ZERO,
    ),
  );
  const ofLosses = [taken, taken - reliefs];
  const isTaken = (amount: number) => amount > 0 && ofLosses.some((one) => isSame(one, amount));
  if (!isSame(was, may) && (isTaken(was) || (was > may && Math.min(...ofLosses) > may + SAME_MINOR)))
    return {
      text: `Önceki yılların zararı sonradan düzeltildi: ${tl(was)} yerine ${tl(may)} düşülebilir. ${periodLabel} beyannamesi eski tutarı düşmüş görünüyor; onu da düzeltip kaydedin.`,
    };
  const since = yearsOfLoss(db, companyId, year).filter((of) => of > (now.taxedIn ?? 0));
  const rest = earlier + last - now.known.reduce((sum, { bookedMinor }) => sum + bookedMinor, 0);
  // Nor has a year without a return lost what the balance sheet lacks.
  const isWhole = since.every((of) => now.years.has(of)) || rest < ROUNDED_MINOR;
  // A return may have taken off one expired loss and left another.
  const tooOld = sumsOfSome(now.expired.slice(-YEARS_OF_LOSS).map(({ leftMinor }) => leftMinor)).map(
    (sum) => sum + may,
  );
  const onBalance = isWhole ? [earlier, earlier + last, rest] : [];
  // A loss never makes a base less than nothing: then a return tells no more than how much it needed.
  const doubtful = kkegMinor === undefined ? notDeductible() - surelyNotDeductible(lines, () => ZERO) : 0;
  const least = base > 0 ? 0 : Math.min(...ofLosses) - doubtful;
  const most = may + now.perhapsMinor + ROUNDED_MINOR;
  const recent = now.known.filter((loss) => loss.year >= year - YEARS_OF_LOSS);
  const ofKnown = wholeOf(recent);
  const wrong = [...tooOld, ...ofKnown, ...onBalance].find(
    (sum) => sum > most && (base > 0 ? isTaken(sum) : isWhole && least > most && sum > least - SAME_MINOR),
  );
  if (wrong !== undefined) {
    const isOld = tooOld.includes(wrong);
    const spent = !isOld && ofKnown.includes(wrong) ? whySpent(recent) : [];
    const untold =
      now.taxedIn && !isOld
        ? `${now.taxedIn} yılında vergi matrahı çıkmış, daha önceki yıllardan düşülecek zarar kalmamış`
        : `${YEARS_OF_LOSS} yıldan eski ya da beyan edilmemiş zarar düşülmez`;
    const why = spent.join('; ') || untold;
    const unless = least ? ' Matrahı başka istisna ya da indirimler sıfırladıysa beyanname doğrudur.' : '';
    return {
      text: `Beyannamede ${tl(least || wrong)} geçmiş yıl zararı düşülmüş görünüyor, en çok ${tl(may)} düşülebilir: ${why} (KVK md. 9). Beyannameyi denetleyip düzeltin.${unless}`,
    };
  }
  const added =
    kkegMinor === undefined ? [0, surelyNotDeductible(lines, () => ZERO), notDeductible()] : [kkegMinor];
  const unused =
    base > 0
      ? notUsed(
          now,
          year,
          added.flatMap((one) => [profit + one - base, profit + one - base - reliefs]),
          kkegMinor !== undefined,
        )
      : 0;
  if (unused < ROUNDED_MINOR) return null;
  const unknown = atOnce(lossesBefore(db, asked))?.figure.missing ?? [];
  const unless = unknown.length ? ` Kesin değil; bilinmeyen: ${unknown.join(', ')}.` : '';
  return {
    text: `Geçmiş yıl zararı düşülmemiş görünüyor: ${tl(Math.min(unused, base))} düşülebilir (KVK md. 9).${unless}`,
    isUnused: true,
  };
}

/**
 * What a return leaves of the losses that it may take off, where it has taken off none or some of them whole. A profit of a year
 * that nobody knows may have used them.
 */
function notUsed(
  { known, years, leftMinor }: ReturnType<typeof corporateLosses>,
  year: number,
  takenOff: readonly number[],
  tellsCosts: boolean,
): number {
  const left = known.flatMap(({ year: of, declaredMinor, usedMinor }) =>
    of >= year - YEARS_OF_LOSS && declaredMinor > usedMinor ? { of, minor: declaredMinor - usedMinor } : [],
  );
  const first = Math.min(year, ...left.map(({ of }) => of));
  for (let of = first; of < year; of++) if (!years.has(of)) return 0;
  // Where its costs aren't told, too many sums would fit.
  const some = tellsCosts ? sumsOfSome(left.map(({ minor }) => minor)) : [];
  const used = [leftMinor, 0, ...some].find((sum) =>
    takenOff.some((one) => Math.abs(one - sum) < ROUNDED_MINOR),
  );
  return leftMinor - (used ?? leftMinor);
}
