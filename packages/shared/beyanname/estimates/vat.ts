/*
 * Estimates a VAT return from the turnovers of a trial balance and says of each amount how sure it
 * is. Lines are first freed of what was taken back, moved or withheld, then calculated and
 * deductible VAT are netted with what was carried in, by the books, month by month or at once. The
 * result is next corrected for deferred VAT, and by what 190 and the payable account show once a
 * month is netted. The taxable base comes last, since it depends on the corrected VAT. Doubts
 * gathered on the way decide which figures are only partial and which notes go with them.
 */
import { hasProgressPayments } from '../../analiz/long-term-work.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { lacksEquity } from '../../analiz/tablolar/lines/turnovers-alone.ts';
import { Decimal, HUNDRED, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { estimated, type Figure, missing, partial } from '../../money/figure.ts';
import { isVatInLira, vatRatesOn } from '../../sheets/vat-rates.ts';
import { formatTRY } from '../../text/display.ts';
import { isAskedBack, isVatRefund, isWithheldVat } from '../../vergi/kdv/carried.ts';
import { isNoSaleForVat } from '../../vergi/kdv/no-sale.ts';
import {
  creditLessDebit,
  creditMovement,
  debitMovement,
  INVOICED_AHEAD,
  TURET_HESAPLAR,
  topla,
  turetYaprakSatirlari,
} from './accounts.ts';
import { type Estimate, type EstimatePeriod, kapsamNotu, lacksSource, turetEtiketi } from './estimate.ts';
import type { OwnMonth } from './own-month.ts';
import type { OwnSpan } from './own-span.ts';
import {
  aylikKapsam,
  aylikNetlestir,
  beginsWithBalances,
  type CarriedVat,
  donemdeDevralinabilen,
  donemNetlestir,
  hasOpening,
  isReckonedForBuyers,
  kapanistakiDevreden,
  type MonthlyTrialBalance,
  type Netted,
  netVat,
  payableOnceNetted,
  refusedWithin,
  vatTurnovers,
  withoutWithheld,
  YUVARLAMA,
} from './vat-netting.ts';

const { devredenKdv, digerIndirilecekKdv, digerHesaplananKdv, brutSatislar, satisIndirimleri, donemKari } =
  TURET_HESAPLAR.value;

/**
 * Shown wherever 190 was credited and neither vouchers nor a span of own months tell why. If 50 of
 * the 90 on 191 came from 190, deducting the carried 50 as well counts it twice.
 */
export const CIFT_DUSME_NOTU =
  '190 Devreden KDV hesabında alacak hareketi var; devreden KDV 191’e aktarıldıysa iki kez düşülmüş, ödenecek KDV de o kadar düşük görünmüş olabilir.';
const OPENING_UNKNOWN =
  'Dönem başındaki devreden KDV bilinmiyor (önceki dönemin mizanı yok); hesaba katılmadı. Devreden varsa ödenecek KDV daha düşük, devreden KDV daha yüksektir.';
const OPENING_WITHIN =
  'Dönem başındaki devreden KDV bilinmiyor (önceki dönemin mizanı yok). 190 hesabının hareketi dönem başından devreden olabileceği için ödenecek KDV’den düşüldü; dönem içinde oluştuysa ödenecek KDV o kadar daha yüksektir.';
const OPENING_LEAST =
  'Mizanlar açılış (devir) bakiyeleri olmadan alınmış; dönem başındaki devreden KDV bilinmiyor. Yalnız mizanların gösterdiği kadarı hesaba katıldı; sonraki döneme devreden KDV daha yüksek olabilir.';
const LACKING_OPENING = ['Açılış bakiyeleri'];
/**
 * An unknown amount carried in can only raise what is deductible and lower what is payable, so the
 * two remarks point in opposite directions.
 */
const DEDUCTIBLE_LEAST = 'Dönem başında devreden KDV varsa indirilecek KDV o kadar daha yüksektir.';
const MOVED_TO_DEDUCTIBLE = ['191’e aktarılan devreden KDV'];
const PAYABLE_MOST = 'Dönem başında bilinmeyen devreden KDV varsa ödenecek KDV o kadar daha düşüktür.';
const LOWER_BOUND =
  'KDV her ay ayrı netleştirilir. Bu mizan tek bir ayı kapsamadığı için dönem tek seferde netleştirildi; ödenecek ve devreden KDV alt sınırdır (kısmi). Kesin tutar için beyannameyi kaydedin.';

const DEFERRED =
  '192 ya da 392 Diğer KDV hesabında hareket var. İhraç kaydıyla teslimlerin KDV’si beyan edilir ama ödenmez, tecil edilir (KDVK md. 11/1-c); mizan bunu ayırmadığı için bu hesaplardaki tutar düşüldü, ödenecek ve devreden KDV alt sınırdır (kısmi).';

const MAY_ASK_BACK =
  'Ayın KDV’si henüz mahsup edilmemiş. İadesi istenecek KDV sonraki döneme devretmez; istenirse devreden KDV o kadar daha düşüktür.';
const MAY_HAVE_ASKED_BACK =
  'Önceki dönemin KDV’si, bu dönem başlarken henüz mahsup edilmemişti. Onun iadesi istendiyse devralınan KDV o kadar daha düşüktür: indirilecek KDV en çok bu kadar, ödenecek KDV en az bu kadardır.';
const ASKED_BACK = ['İade talebi'];

/** Goods that never come to Turkey bear no VAT to ask back. */
const exports = (leaves: readonly ParsedMizanLine[]) =>
  topla(
    leaves.filter((line) => !isNoSaleForVat(line)),
    ['601'],
    creditMovement,
  ).tutar.gt(0);

/**
 * The amount is what the netting leaves over beyond the balance that 190 shows at the end.
 */
const refundNote = (refunded: Decimal) =>
  `İndirilemeyen KDV’nin ${formatTRY(refunded)} tutarı dönem sonunda 190 hesabında değil; iadesi istendiği için devretmediği kabul edildi.`;

/**
 * VAT of deliveries for export is declared, but no more than what would have to be paid is deferred. Some reckon it on
 * 391, others on 392 alone, where it lowers what is carried over: what a netted month made payable tells.
 */
function withoutDeferred(
  leaves: readonly ParsedMizanLine[],
  period: EstimatePeriod,
  { odenecek, devreden }: Netted,
) {
  // What 392 was credited with lowers the VAT carried on as well, while the larger of 192 and 392
  // bounds what may have been deferred. Taking the larger rather than the sum keeps the same
  // deliveries from counting twice when they are on both accounts.
  const reckoned = topla(leaves, [digerHesaplananKdv], creditMovement).tutar;
  // Withheld VAT can stand under the same code but isn't deferred, so it must not widen the bound.
  const others = leaves.filter((line) => !isWithheldVat(line));
  const deferred = Decimal.max(topla(others, [digerIndirilecekKdv], debitMovement).tutar, reckoned);
  // With 100 payable and 30 perhaps deferred, at least 70 is due. The floor at zero also catches a
  // negative amount, which the caller can pass after it took off what 190 may have carried in.
  const least = Decimal.max(odenecek.minus(deferred), ZERO);
  const payable = deferred.gt(0) ? payableOnceNetted(leaves, period) : null;
  // The books are believed only between the least and the full amount, give or take the rounding.
  // If they made 100 payable in that example, 100 stands and nothing counts as deferred; without a
  // figure from them the result is 70 and partial.
  const told = payable?.gte(least.minus(YUVARLAMA.value)) && payable.lte(odenecek.plus(YUVARLAMA.value));
  // A payable amount of zero is still an object and so truthy: books that made nothing payable win
  // over the least amount here.
  return {
    hasDeferred: deferred.gt(0) && !told,
    reckoned,
    odenecek: (told && payable) || least,
    devreden: Decimal.max(devreden.minus(reckoned), ZERO),
  };
}

const OF_WORKS =
  'Yıllara yaygın inşaat ve onarım işlerinin KDV’si hakedişle doğar, satışlara ise iş bitince yazılır; matrah mizandan bilinmez.';

/**
 * Used twice: as the rounding that a base may show against its VAT, and as the slack before VAT
 * counts as more than the sales can bear.
 */
const ROUNDED_SHARE = defined(
  0.001,
  'Fatura ve fişlerde yuvarlanan KDV, matrahın bu payını aşmaz.',
  '2026-01-01',
).value;

const EARNED_LATER =
  'Önceden faturalanan gelirler (380, 480) bu dönemde satışlara aktarılmış; KDV’leri faturalandıkları ay beyan edildi ve mizan onları dönemin kendi faturalarından ayırmıyor. Matrah mizandan bilinmez.';

/**
 * Until the income statement is closed, by 690 or straight to the year's result, debits of sales take back or move what
 * was credited. Returned sales have accounts of their own: they lower the base where their VAT lowered 391.
 */
function baseOf(
  leaves: readonly ParsedMizanLine[],
  returned: Decimal,
  byVouchers: boolean,
  reckoned: Decimal,
): Figure {
  // Vouchers lift this stop, as they do the one for income invoiced ahead, since the accounts
  // alone can't date the VAT of such works.
  if (!byVouchers && hasProgressPayments(leaves))
    return missing(OF_WORKS, [], ['Hakedişlerin matrahı'], 'para');
  const own = leaves.filter((line) => !isNoSaleForVat(line));
  const rest = topla(own, [brutSatislar], creditLessDebit);
  // Closing debits the sales accounts with all they hold. Sales of 1000 then net to zero, and a
  // credit to the year's result shows the same where something is left; only the credits still
  // tell what was sold.
  const isClosed = rest.tutar.isZero() || topla(leaves, [donemKari], creditMovement).tutar.gt(0);
  const sales = isClosed ? topla(own, [brutSatislar], creditMovement) : rest;
  const sold = sales.tutar.minus(returned);
  // Zero with vouchers or after closing, so that the three bases tried below are then one and the
  // same.
  const moved = (side: typeof debitMovement) =>
    byVouchers || isClosed ? ZERO : topla(leaves, INVOICED_AHEAD, side).tutar;
  const earned = moved(debitMovement);
  // Each of a month's invoices rounds its VAT; beside several rates more would fit by chance.
  const rounded = reckoned.times(ROUNDED_SHARE).toNumber();
  // An exact fit is tried first, then one within a thousandth of the VAT: for 200 that is 0.20.
  const isBase = (base: Decimal) =>
    isVatInLira(reckoned, base) || isVatInLira(reckoned, base, undefined, rounded);
  const others = sold.minus(earned);
  // The first base that the VAT fits is taken. With sales of 1000, of which 300 was invoiced
  // earlier, and 100 newly invoiced ahead, the bases tried are 1000, 700 and 800.
  const taxed = [sold, others, others.plus(moved(creditMovement))].find(isBase);
  // When no base fits, earlier invoices may be the reason and no figure is given. Debits above the
  // sales can't all have been moved to them, so in that case the sales stand as an estimate.
  if (!taxed && earned.gt(0) && earned.lte(sold))
    return missing(EARNED_LATER, [], ['Dönemin faturalarının matrahı'], 'para');
  return sales.okundu
    ? estimated(
        taxed ?? sold,
        sales.kaynaklar,
        'Brüt satış hesaplarının (60) alacak hareketidir, düzeltilen ve aktarılan tutarlar düşülmüştür; istisna satışları ve özel matrahlı satışların bütününü de içerir, duran varlık satışı gibi diğer teslimleri içermez.',
        'para',
      )
    : missing('Mizanda brüt satış hesaplarının (60) hareketi yok.', [], ['Satış hesapları'], 'para');
}

/** What was delivered at least, had all of it the highest rate. */
const taxedAtLeast = (vat: Decimal, { endDate }: EstimatePeriod): Decimal =>
  toMoney(vat.times(HUNDRED).div(Math.max(...vatRatesOn(endDate))));

const MAY_HOLD_EARLIER =
  'Hesaplanan KDV, dönemin satışlarının en yüksek oranla verdiğinden fazladır: önceki ayların mahsup edilmemiş KDV’si de içinde olabilir. Önceki ayın mizanını yüklerseniz ayrılır.';
const OTHER_DELIVERIES = ['Satış hesaplarında olmayan teslimler'];
const MORE_THAN_SALES =
  'Hesaplanan KDV, satış hesaplarının (60) en yüksek oranla verdiğinden fazladır: duran varlık satışı, vade farkı ya da alıştan iade gibi teslimler de var. Matrah en az bu kadardır.';

/**
 * A netted result with the way it was reached. The method is handed on in the estimate's details,
 * and the one that gives a lower bound also makes payable and carried VAT partial.
 */
interface Netting extends Netted {
  yontem: 'tek_ay' | 'aylik' | 'ceyrek_kesin' | 'ceyrek_alt_sinir';
  note: string;
}

const NETTED_BY_BOOKS =
  'Ayların KDV’si defterde mahsup edilmiş: ödenecek KDV 360 hesabına yazılanların toplamı, devreden KDV 190 hesabının dönem sonunda gösterdiğidir.';
const NETTED_BUT_LAST =
  'Son ay dışındaki ayların KDV’si defterde mahsup edilmiş: ödenecek KDV 360 hesabına yazılanlarla son ayın farkından oluşur. Son ay mahsup edilince kesinleşir.';

/**
 * Picks the surest netting there is: what the books netted themselves, then each month by its own
 * trial balance, then all at once. A quarter netted at once can set one month's excess against
 * another month's debt, which monthly returns don't allow.
 */
function nettingOf(
  leaves: readonly ParsedMizanLine[],
  period: EstimatePeriod,
  atOnce: Netted,
  opening: CarriedVat | null,
  monthly: readonly MonthlyTrialBalance[],
  span: OwnSpan | null,
): Netting {
  // A span may come without a netting of its own; then the ways below are tried as if there were
  // none.
  if (span?.netted)
    return {
      ...span.netted,
      yontem: 'ceyrek_kesin',
      note: span.isOpen ? NETTED_BUT_LAST : NETTED_BY_BOOKS,
    };
  const months = aylikKapsam(period, monthly);
  // Both steps may refuse with a reason in place of a result: the trial balances may not cover the
  // period, or they may not be fit to be netted. Either refusal leads to the netting at once.
  const byMonth = 'neden' in months ? months : aylikNetlestir(months, opening);
  // For a single month the netting at once is no lower bound, so it keeps the plain method and
  // note even where the monthly way refused.
  if (turetEtiketi(period).kapsam === 'ay')
    return {
      ...('neden' in byMonth ? atOnce : byMonth),
      yontem: 'tek_ay',
      note: 'Hesaplanan KDV’den indirilecek ve devreden KDV düşüldü.',
    };
  // What is spread last wins, so the period's own netting may replace amounts that were netted at
  // once.
  return 'neden' in byMonth
    ? { ...atOnce, ...donemNetlestir(leaves, atOnce) }
    : {
        ...byMonth,
        yontem: 'aylik',
        note: `${byMonth.aySayisi} ayın her biri kendi mizanıyla netleştirildi.`,
      };
}

const TAKEN_BACK_UNKNOWN =
  '391’in borç ya da 191’in alacak hareketi var. Mizan, ay sonu mahsubunu iptalden, iadeden ve alt hesaplar arası aktarımdan ayırmaz; bunlar varsa hesaplanan ve indirilecek KDV o kadar yüksek görünür. Kesin tutar için beyannameyi kaydedin.';

/**
 * What a trial balance without vouchers shows of VAT that was taken back or moved. Until a month is netted both accounts
 * keep a balance, which holds neither; afterwards nothing tells them from the netting.
 */
function withoutTakenBack(leaves: readonly ParsedMizanLine[], period: EstimatePeriod) {
  // Gives back the lines with 391 and 191 reduced to their net, or the same lines marked as
  // unknown when the debits and credits against them could just as well be the netting.
  const { hesaplananKdv, indirilecekKdv } = TURET_HESAPLAR.value;
  const balanceOf = ({ debitBalance, creditBalance }: ParsedMizanLine) => creditBalance.minus(debitBalance);
  // The sign turns 191 round, so that an account still waiting to be netted is positive on both
  // sides.
  const sides = [
    { code: hesaplananKdv, back: topla(leaves, [hesaplananKdv], debitMovement).tutar, sign: 1 },
    { code: indirilecekKdv, back: topla(leaves, [indirilecekKdv], creditMovement).tutar, sign: -1 },
  ].map((side) => ({
    ...side,
    balance: topla(leaves, [side.code], balanceOf).tutar.times(side.sign),
    moved: topla(leaves, [side.code], creditLessDebit).tutar.times(side.sign),
  }));
  const nothing = { lines: leaves, isUnknown: false, returned: ZERO };
  // Nothing was booked against either account, so the turnovers are already the VAT of the period.
  if (sides.every(({ back }) => back.isZero())) return nothing;
  // Without an opening the month before is netted by more than what may have come back.
  const netsEarlier = lacksEquity(leaves) && sides.every(({ back, moved }) => back.gt(moved));
  // The balance must equal the net movement as well: 391 credited with 200 and debited with 20 has
  // to stand at 180. Another balance would hold something from before the period, and the net
  // would no longer be the month's own.
  const isOpen =
    turetEtiketi(period).kapsam === 'ay' &&
    !netsEarlier &&
    sides.every(({ balance, moved }) => balance.gt(0) && balance.equals(moved));
  if (!isOpen) return { ...nothing, isUnknown: true };
  const codes = sides.map(({ code }) => code);
  const lines = leaves.map((line) => {
    const code = codes.find((one) => line.accountCode.trim().startsWith(one));
    // Lines without both turnovers stay as they are, because a net made from a missing side would
    // be invented.
    if (!code || !line.debitTotal || !line.creditTotal) return line;
    const net = line.creditTotal.minus(line.debitTotal);
    // The net is put on the account's usual side and the other is emptied: 200 and 20 on 391
    // become a credit of 180. A subaccount may turn negative this way, but the total stays right.
    return code === hesaplananKdv
      ? { ...line, debitTotal: ZERO, creditTotal: net }
      : { ...line, debitTotal: net.neg(), creditTotal: ZERO };
  });
  // VAT that no sale's own account was debited with came back with the goods.
  const isReturned =
    !topla(leaves, [hesaplananKdv], debitMovement).tutar.isZero() &&
    topla(leaves, [brutSatislar], debitMovement).tutar.isZero();
  // Returns lower the base only if 391 was debited and no sales account was; otherwise the sales
  // debits already lower it, or the VAT of the returns was never taken off 391.
  const returned = isReturned ? topla(leaves, [satisIndirimleri], creditLessDebit).tutar.neg() : ZERO;
  return { ...nothing, lines, returned };
}

/** The VAT return that the movements of 391 and 191 suggest. */
export function turetKdv(
  lines: readonly ParsedMizanLine[],
  period: EstimatePeriod,
  opening: CarriedVat | null,
  monthly: readonly MonthlyTrialBalance[] = [],
  /**
   * What the vouchers take off the sales: those whose VAT came back, like all that was taken back or moved, is left out of
   * the lines already, or came with an earlier invoice.
   */
  returnedByVouchers: Decimal | null = null,
  /** Whose lines these are: they hold nothing of earlier months. */
  own: OwnMonth | OwnSpan | null = null,
): Estimate {
  // Tells a span from a month by the presence of the field, so a span whose netting is null still
  // counts as one.
  const span = own && 'netted' in own ? own : null;
  const all = turetYaprakSatirlari(lines);
  // The full list is kept beside this one, because refunds and exports are looked for in it later.
  const carriedOn = all.filter((line) => !isAskedBack(line));
  // Returns of zero from vouchers count as told; only null means that there were no vouchers. A
  // single own month without vouchers isn't told either and still goes through the corrections.
  const isTold = returnedByVouchers !== null || span !== null;
  const { isUnknown, returned, ...told } = isTold
    ? { lines: carriedOn, isUnknown: false, returned: returnedByVouchers ?? span?.returned ?? ZERO }
    : withoutTakenBack(carriedOn, period);
  // A carried amount known only as a minimum is passed on as null, since it can't prove how much
  // buyers withheld. Lines that were told skip this step, and a span brings the withheld amount
  // along.
  const { lines: leaves, withheld } = isTold
    ? { lines: told.lines, withheld: span?.withheld ?? ZERO }
    : withoutWithheld(
        told.lines,
        period,
        opening?.enAz ? null : (opening?.tutar ?? null),
        sumOf(all.filter(isVatRefund), ({ debitTotal = ZERO }) => debitTotal),
      );
  const { calculated, deductible, ...turnovers } = vatTurnovers(leaves);
  // Missing accounts and accounts with balances alone are refused before any sum is used, as both
  // would otherwise look like a period with no VAT.
  if (!turnovers.var) return lacksSource('mizanda 391 Hesaplanan KDV ve 191 İndirilecek KDV hesapları yok.');
  if (!turnovers.okundu)
    return lacksSource('391 ve 191 hesaplarının hareket toplamları mizanda yok; yalnız bakiyeler var.');

  const refused = refusedWithin(monthly);
  // An unknown opening counts as zero here; the notes and the partial figures below say so.
  const before = opening?.tutar ?? ZERO;
  // Refunds that were refused go back to 190 and can be deducted again, so they join what was
  // carried in.
  const carried = before.plus(refused);
  const deductions = [...deductible.kaynaklar, ...(opening ? [opening.kaynak] : [])];
  const sources = [...calculated.kaynaklar, ...deductions];
  // 200 calculated, 90 deductible and 50 carried in leave 60 payable and nothing to carry on.
  const atOnce = netVat(calculated.tutar, deductible.tutar, carried);
  const { yontem, note, ...whole } = nettingOf(leaves, period, atOnce, opening, monthly, span);
  const isLowerBound = yontem === 'ceyrek_alt_sinir';
  // Only a quarter's lower bound without an opening is lowered by what 190 may have held from the
  // start. With an opening that amount is already in the netting.
  const perhapsCarried = isLowerBound && !opening ? donemdeDevralinabilen(leaves) : ZERO;
  const { hasDeferred, reckoned, ...excess } = withoutDeferred(leaves, period, {
    ...whole,
    odenecek: whole.odenecek.minus(perhapsCarried),
  });
  // Vouchers tell what was asked back; without them only 190 does.
  const held = returnedByVouchers || span?.netted ? null : kapanistakiDevreden(leaves, before);
  // Positive where 190 ends with less than the netting leaves over, negative where it holds more.
  // If 190 tells nothing, the difference is zero and corrects nothing.
  const missed = excess.devreden.minus(held ?? excess.devreden);
  // 80 left over beside 50 on 190 means that 30 was asked back; differences within the rounding
  // are ignored.
  const refunded = missed.gt(YUVARLAMA.value) ? missed : ZERO;
  // A month's turnovers also hold what came back with goods or was kept by buyers. Once it is netted, 190 tells what they are too
  // high by, or else what became payable.
  const isWhole = isUnknown && turetEtiketi(period).kapsam === 'ay' && (own !== null || hasOpening(leaves));
  // 190 holds more than the netting allows, so the calculated VAT must be too high.
  const isHeld = isWhole && missed.lt(-YUVARLAMA.value);
  const discounts = topla(leaves, [satisIndirimleri], creditLessDebit).tutar.neg();
  // Asked only where 190 didn't settle the matter, so that the two corrections can't both apply.
  const made = isWhole && !isHeld ? payableOnceNetted(leaves, period) : null;
  const beyondPayable = made ? excess.odenecek.minus(made) : ZERO;
  // An excess over what the books made payable is taken for returned goods only if it fits the
  // discounts at a VAT rate: 10 on returns of 50 does. Any other difference is left in the
  // estimate.
  const isReturned = (vat: Decimal) => vat.gt(0) && isVatInLira(vat, discounts);
  // With 200 calculated, 150 deductible and 30 on 190, the 50 payable and the missing 30 make 80
  // too much. The calculated VAT becomes 120, which leaves nothing payable and the 30 carried on.
  const tooHigh = isHeld ? excess.odenecek.minus(missed) : isReturned(beyondPayable) ? beyondPayable : ZERO;
  const devreden = excess.devreden.minus(isHeld ? missed : refunded);
  const odenecek = isHeld ? ZERO : excess.odenecek.minus(tooHigh);
  const reckonedVat = calculated.tutar.minus(tooHigh);
  // The base is tested against the corrected VAT. Had the VAT been lowered for returns and the
  // base not, the two would no longer fit.
  const sales = baseOf(
    leaves,
    isReturned(tooHigh) ? discounts : returned,
    returnedByVouchers !== null,
    reckonedVat,
  );
  // Divided by the highest rate, VAT gives the smallest base that can have borne it: 200 at 20%
  // needs at least 1000.
  const taxed = taxedAtLeast(reckonedVat, period);
  const exceedsSales =
    sales.value !== null && taxed.gt(sales.value.times(1 + ROUNDED_SHARE).plus(YUVARLAMA.value));
  const isOwn = returnedByVouchers !== null || own !== null;
  // Too much VAT for the sales points to earlier months only if the lines may still hold them. For
  // own lines that is the case just where an account is reckoned for buyers and no vouchers tell
  // more; otherwise the excess is put down to deliveries outside the sales accounts.
  const mayHoldEarlier =
    exceedsSales &&
    ((!isOwn && beginsWithBalances(all)) || (returnedByVouchers === null && isReckonedForBuyers(all)));
  // One entry is enough to make the payable VAT partial, and the carried VAT too unless it has a
  // doubt of its own.
  const lacking = [
    ...(mayHoldEarlier ? LACKING_OPENING : []),
    ...(isLowerBound ? ['Aylık netleştirme (aylık mizanlar)'] : []),
    ...(hasDeferred ? ['Tecil edilen KDV'] : []),
    ...(span?.mayHoldReturned === 'odenecek' ? ['Satıştan iadelerin KDV’si'] : []),
  ];
  const netted = (amount: Decimal, remark: string) =>
    lacking.length
      ? partial(amount, sources, lacking, 'para', hasDeferred ? `${remark} ${DEFERRED}` : remark)
      : estimated(amount, sources, remark, 'para');
  // Only the netting tells what an exporter asks back.
  const isOpen = span?.netted ? span.isOpen : kapanistakiDevreden(leaves, before) === null;
  const asksBack = all.some(isVatRefund) || exports(all);
  // While the month isn't netted, an exporter or whoever had refunds before may still ask for part
  // of the excess, so the carried amount is only the most there can be.
  const mayAskBack = isOpen && devreden.gt(0) && asksBack;
  const wasAskedBack = refunded.gt(0) || monthly.some((month) => month.refunded?.gt(0));
  // The same doubt about the month before: a refund asked there would lower what was carried in.
  // It makes payable VAT partial only if less is left over than was carried in, because otherwise
  // that amount wasn't needed to cover the month.
  const mayHaveAskedBack =
    Boolean(opening?.enCok) && before.gt(0) && asksBack && (isOpen || wasAskedBack || span !== null);
  // What is left over beyond what was carried in would be left without that, too.
  const mayOweMore = !span?.netted && mayHaveAskedBack && excess.devreden.lt(before);
  const transferRisk = !isTold && topla(leaves, [devredenKdv], creditMovement).tutar.gt(0);
  const toPay = transferRisk ? `${note} ${CIFT_DUSME_NOTU}` : note;
  const deducted = `191 hesabının borç hareketi${opening ? ' ile önceki dönemden devreden KDV’nin toplamıdır' : 'dir'}.${refused.isZero() ? '' : ` 190 hesabına iadesi gerçekleşmeyip geri alınan ya da devralınan şirketten gelen ${formatTRY(refused)} eklendi.`}`;
  // Only the first doubt that applies is told for the deductible VAT, with a missing opening ahead
  // of the rest.
  const unsure =
    opening?.enAz || (isLowerBound && !opening)
      ? { lacking: LACKING_OPENING, notes: opening ? [] : [DEDUCTIBLE_LEAST] }
      : mayHoldEarlier
        ? { lacking: LACKING_OPENING, notes: [MAY_HOLD_EARLIER] }
        : mayHaveAskedBack
          ? { lacking: ASKED_BACK, notes: [MAY_HAVE_ASKED_BACK] }
          : isLowerBound && transferRisk
            ? { lacking: MOVED_TO_DEDUCTIBLE, notes: [CIFT_DUSME_NOTU] }
            : null;
  // Of several months, too, some VAT came back with sales.
  const back = span?.returned.gt(0) ? withheld : tooHigh;
  // What buyers withheld is named once: in a span with returns it is already in the amount above,
  // so it is zero here.
  const ofBuyers = span?.returned.gt(0) ? ZERO : withheld;
  const reckonedBy = `391 hesabının alacak hareketidir.${back.gt(0) ? ` İadeyle geri alınan ya da alıcıların tevkif ettiği ${formatTRY(back)} düşüldü: ay sonu mahsubu o kadar azını gösteriyor.` : ''}${ofBuyers.gt(0) ? ` Alıcıların tevkif ettiği ${formatTRY(ofBuyers)} düşüldü.` : ''}${reckoned.gt(0) ? ` 392 hesabında ${formatTRY(reckoned)} daha var: ihraç kaydıyla teslimlerin KDV’si yalnız orada izleniyorsa hesaplanan KDV o kadar daha yüksektir.` : ''}`;
  const { label, kapsam } = turetEtiketi(period);
  // Each amount is partial or estimated by its own doubts, so a sure calculated VAT can stand
  // beside a partial payable one. The warning about amounts taken back is given where they are
  // unknown and nothing was deducted for them, or where a span says that it may still hold some.
  // Only figures left as estimated can later be marked with the bounds of other readings.
  return {
    durum: 'tamam',
    kind: 'kdv1',
    periodLabel: label,
    tutarlar: {
      matrahMinor:
        isOwn && exceedsSales
          ? partial(
              taxed,
              [...sales.sources, ...calculated.kaynaklar],
              OTHER_DELIVERIES,
              'para',
              MORE_THAN_SALES,
            )
          : sales,
      hesaplananMinor: mayHoldEarlier
        ? partial(
            reckonedVat,
            calculated.kaynaklar,
            LACKING_OPENING,
            'para',
            `${reckonedBy} ${MAY_HOLD_EARLIER}`,
          )
        : estimated(reckonedVat, calculated.kaynaklar, reckonedBy, 'para'),
      indirilecekMinor: unsure
        ? partial(
            deductible.tutar.plus(carried),
            deductions,
            unsure.lacking,
            'para',
            [deducted, ...unsure.notes].join(' '),
          )
        : estimated(deductible.tutar.plus(carried), deductions, deducted, 'para'),
      odenecekMinor:
        opening?.enAz && (!span?.netted || span.isOpen) && odenecek.gt(0)
          ? partial(odenecek, sources, [...lacking, ...LACKING_OPENING], 'para', `${toPay} ${PAYABLE_MOST}`)
          : mayOweMore
            ? partial(
                odenecek,
                sources,
                [...lacking, ...ASKED_BACK],
                'para',
                `${toPay} ${MAY_HAVE_ASKED_BACK}`,
              )
            : netted(odenecek, toPay),
      devredenMinor: opening?.enAz
        ? partial(devreden, sources, LACKING_OPENING, 'para', OPENING_LEAST)
        : mayAskBack
          ? partial(devreden, sources, [...lacking, ...ASKED_BACK], 'para', `${note} ${MAY_ASK_BACK}`)
          : netted(devreden, refunded.gt(0) ? `${note} ${refundNote(refunded)}` : note),
    },
    ayrinti: { kapsam, netlestirme: yontem, aktarimRiski: transferRisk },
    notlar: [
      ...kapsamNotu(kapsam),
      ...(opening?.enAz ? [OPENING_LEAST] : []),
      ...(opening ? [] : [perhapsCarried.gt(0) ? OPENING_WITHIN : OPENING_UNKNOWN]),
      ...(isLowerBound ? [LOWER_BOUND] : []),
      ...(hasDeferred ? [DEFERRED] : []),
      ...(mayHoldEarlier ? [MAY_HOLD_EARLIER] : []),
      ...(mayAskBack ? [MAY_ASK_BACK] : []),
      ...(mayHaveAskedBack ? [MAY_HAVE_ASKED_BACK] : []),
      ...(transferRisk ? [CIFT_DUSME_NOTU] : []),
      ...((isUnknown && withheld.plus(tooHigh).isZero()) || span?.mayHoldReturned
        ? [TAKEN_BACK_UNKNOWN]
        : []),
    ],
  };
}
