// Vouchers that book assets wrongly: among the costs, with a passenger car's VAT, or for more than they cost.
import { namesCar, namesNoCar, withoutPlate } from '#shared/analiz/defter/larger-vehicles.ts';
import { FIRM, mayBeOfTrade, namesNothingLasting, possibleAssets } from '#shared/analiz/defter/uncounted.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { isVatOf } from '#shared/sheets/vat-rates.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney, formatTRY } from '#shared/text/display.ts';
import { type FindingItem, ONEM_KARSILASTIRMA } from '../bulgu/item.ts';
import {
  belongsTo,
  isLeftWhole,
  isTakenBack,
  isWhole,
  labelOf,
  listed,
  monthOfLine,
  sum,
  textOf,
  tutar,
  under,
  type VoucherLine,
  voucherOf,
} from './voucher-lines.ts';

const told = (line: VoucherLine) =>
  [formatDateTR(line.txDate), labelOf(line), line.description?.trim() && `“${line.description.trim()}”`]
    .filter(Boolean)
    .join(' ');

/** What a user has answered holds for that month alone. */
const byMonth = (
  lines: readonly VoucherLine[],
  findingOf: (own: readonly VoucherLine[], month: string) => FindingItem,
): FindingItem[] => [...Map.groupBy(lines, monthOfLine)].map(([month, own]) => findingOf(own, month));

/** A purchase's paper: "ABC2026000000123 nolu fatura"; that of a telephone is for calls. */
const PAPER =
  /\btelefon\w* fatura\w*|\b(?:[a-z]*\d{4,}\w*|e ?(?:arsiv|fatura)|no ?lu|no|sayili|tarihli|ftr?|fat|fatura\w*)\b/g;
/** "Notebook alımı", after which only the seller may follow. */
const BOUGHT = /^.*?\b(?:(?:satin )?al(?:im|is|indi)|satin alma)\w*/;
/** Whoever made an account for it wants to know what it costs to keep such things. */
const OF_ASSETS = /\bdemirbas/;

/** "Öz Soğutma Ltd. Şti. / klima alımı": what was bought, and of whom. */
function purchaseIn(line: VoucherLine): { text: string; seller: string | null } {
  const parts = (line.description ?? '').split(/[/;,|–]|\s-\s/).map((part) => {
    const folded = normalizeImportText(part);
    const thing = BOUGHT.exec(folded)?.[0];
    if (thing && !FIRM.test(thing)) return { firm: folded.slice(thing.length), thing };
    const end = [...folded.matchAll(new RegExp(FIRM, 'g'))].at(-1);
    const cut = end ? end.index + end[0].length : 0;
    return { firm: folded.slice(0, cut), thing: folded.slice(cut) };
  });
  const text = withoutPlate(parts.map(({ thing }) => thing).join(' '))
    .replace(PAPER, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  const account = normalizeImportText(line.accountName);
  return {
    text: OF_ASSETS.test(account) ? `${account} ${text}`.trim() : text,
    seller: parts.map(({ firm }) => firm).find(Boolean) ?? null,
  };
}

/** What is paid for year by year, however much it is. */
const SERVED =
  /\b(?:denetim|musavir|hukuk|avukat|dava|noter|ilan|reklam|tanitim|fuar|toplanti|etkinlik|gezi|yemek|gida|ikram|ulasim|guvenlik|elektrik|enerji|yakit|telefon|ithalat|gumruk|banka|prim|komisyon|ciro|iskonto)/;
const MOSTLY_GENERAL = /^(?:7[3567]0|63)/;
/** Of so many months an account's usual amount is known. */
const USUAL_MONTHS = 3;
const FAR_ABOVE = 3;
/** Of the limit: what costs more and is said to be bought mostly lasts. */
const DEAR = 5;
/** Its use is paid for by the month or the year. */
const PROGRAM_BOUGHT = /\b(?:yazilim|program)\w* (?:satin )?al/;

/**
 * No list of words has all that lasts. But what is bought for much only once, or costs as much as all dear costs of a month
 * together and far more than its own account ever bears in one, is seldom used up within the year, unless it is called so.
 */
function boughtForMuch(costs: readonly VoucherLine[], limit: Decimal): VoucherLine[] {
  const ofMonths = new Map<string, number>();
  const placeOf = (line: VoucherLine) => `${line.accountCode} ${monthOfLine(line)}`;
  for (const line of costs) ofMonths.set(placeOf(line), (ofMonths.get(placeOf(line)) ?? 0) + line.debitMinor);
  const months = [...new Set(costs.map(monthOfLine))];
  const ofMonth = sum(costs, 'debitMinor') / months.length;
  const isFarAbove = (cost: VoucherLine) =>
    months.length >= USUAL_MONTHS &&
    cost.debitMinor >= ofMonth &&
    months.every((month) => {
      const own = month === monthOfLine(cost) ? cost.debitMinor : 0;
      const others = (ofMonths.get(`${cost.accountCode} ${month}`) ?? 0) - own;
      return others * FAR_ABOVE <= cost.debitMinor;
    });
  const least = decimalToMinor(limit.times(DEAR));
  const dear = costs.flatMap((cost) =>
    cost.debitMinor > least && MOSTLY_GENERAL.test(cost.accountCode) ? { cost, ...purchaseIn(cost) } : [],
  );
  const byText = Map.groupBy(dear, ({ cost, text }) => `${cost.accountCode} ${text}`);
  return dear.flatMap(({ cost, text, seller }) => {
    const alike = byText.get(`${cost.accountCode} ${text}`) ?? [];
    const isBought =
      BOUGHT.test(text) && alike.every((other) => monthOfLine(other.cost) === monthOfLine(cost));
    if (!isBought && !isFarAbove(cost)) return [];
    const words = `${normalizeImportText(cost.accountName)} ${seller?.replace(new RegExp(FIRM, 'g'), '') ?? ''} ${text}`;
    const isUsedUp = SERVED.test(words) || namesNothingLasting(words);
    return (isBought && PROGRAM_BOUGHT.test(text)) || !isUsedUp ? cost : [];
  });
}

/** Whether VAT of its own was deducted, and nothing withheld, as of what somebody sold. */
const isSold = (cost: VoucherLine, days: readonly VoucherLine[]): boolean => {
  const voucher = days.filter((line) => voucherOf(line) === voucherOf(cost));
  return (
    under(voucher, /^191/).some(({ debitMinor }) => isVatOf(debitMinor, cost.debitMinor)) &&
    !under(voucher, /^360/).some((line) => belongsTo(line, cost))
  );
};

/** What a builder or a workshop uses for its customers stands there. */
const FOR_CUSTOMERS = /^7[14]/;
const REFLECTS = /^7[1-8]1/;

/** Costs that are named like things that last, above the price up to which these may be deducted at once. */
function namedAssets(costs: readonly VoucherLine[], limit: Decimal, naceCode: string | null): VoucherLine[] {
  return possibleAssets(
    costs.filter(({ accountCode }) => !REFLECTS.test(accountCode)),
    () => ['gider'],
    (line) => {
      const timesLimit = fromMinor(line.debitMinor).div(limit).toNumber();
      const purchase = purchaseIn(line);
      return timesLimit <= 1 ||
        (FOR_CUSTOMERS.test(line.accountCode) && mayBeOfTrade(naceCode, purchase.text))
        ? null
        : { ...purchase, timesLimit, month: monthOfLine(line) };
    },
    naceCode,
  );
}

/** All that may last, by its name or its price; their vouchers decide. */
export function maybeAssets(costs: readonly VoucherLine[], limit: Decimal, naceCode: string | null) {
  const named = namedAssets(costs, limit, naceCode);
  return { named, dear: boughtForMuch(costs, limit).filter((cost) => !named.includes(cost)) };
}

/** Those of which nothing was booked as an asset or as a cost of later years. */
export function assetsAmongCosts(
  { named, dear }: ReturnType<typeof maybeAssets>,
  days: readonly VoucherLine[],
): VoucherLine[] {
  const byVoucher = Map.groupBy(days, voucherOf);
  const credits = Map.groupBy(
    days.filter(({ creditMinor }) => creditMinor > 0),
    ({ accountCode }) => accountCode,
  );
  const moved = new Map<string, VoucherLine[]>();
  for (const { accountCode } of [...named, ...dear])
    if (!moved.has(accountCode)) {
      const vouchers = new Set((credits.get(accountCode) ?? []).map(voucherOf));
      moved.set(
        accountCode,
        [...vouchers].flatMap((key) => byVoucher.get(key) ?? []),
      );
    }
  const voucherWith = (cost: VoucherLine) => byVoucher.get(voucherOf(cost)) ?? [];
  return [...named, ...dear.filter((cost) => isSold(cost, voucherWith(cost)))].filter((cost) => {
    const around = new Set([...voucherWith(cost), ...(moved.get(cost.accountCode) ?? [])]);
    return isLeftWhole(cost, [...around], /^(?:[12]8|2[56])/);
  });
}

export const expensedAssets = (costs: readonly VoucherLine[], limit: Decimal): FindingItem[] =>
  byMonth(costs, (own, month) => {
    const minor = sum(own, 'debitMinor');
    const texts = own
      .toSorted((a, b) => b.debitMinor - a.debitMinor)
      .map((cost) => `${told(cost)} ${formatTRY(fromMinor(cost.debitMinor))}`);
    return {
      anahtar: `gider-yazilan-kiymet:${month}`,
      severity: ONEM_KARSILASTIRMA.fark,
      title: `Gider yazılan tutar sabit kıymet olabilir: ${formatTRY(fromMinor(minor))}`,
      description: `${listed(texts)}. ${formatMoney(limit)} sınırını aşan ve bir yıldan uzun kullanılan kıymet yıllara yayılarak gider olur; bütünüyle yazılınca kâr ve vergi düşük çıkar.`,
      action:
        'Faturaya bakın: sabit kıymetse tutarı 25 grubundaki (program ve haklarsa 26) hesabına alın ve amortismanını ayırın. Bakım, kira ya da tüketilen malzemeyse bulguyu kabul edin.',
      basis: 'VUK md. 313 ve 315',
      figures: [tutar('Gider yazılan tutar', minor)],
      sourceRef: null,
    };
  });

/** Vehicles that may be passenger cars. Who drives lorries names a car as such. */
export const maybeCars = (vehicles: readonly VoucherLine[], drivesLarger: boolean): VoucherLine[] =>
  vehicles.filter((line) => {
    const text = line.description ?? '';
    return (
      line.debitMinor > 0 &&
      !namesNoCar(text) &&
      (namesCar(text) || namesCar(textOf(line)) || !(drivesLarger || namesNoCar(textOf(line))))
    );
  });

/** The VAT that each voucher deducts of its cars, unless it was moved to their cost or the year's since. */
function vatOfCars(cars: readonly VoucherLine[], days: readonly VoucherLine[]) {
  return [...Map.groupBy(cars, voucherOf)].flatMap(([key, own]) => {
    const voucher = days.filter((line) => voucherOf(line) === key);
    const [car] = own;
    if (!car || !isWhole(voucher)) return [];
    const others = voucher.filter((line) => line.debitMinor > 0 && !own.includes(line));
    const isOfOther = (minor: number) =>
      others.some((other) => !/^191/.test(other.accountCode) && isVatOf(minor, other.debitMinor));
    const vat = under(others, /^191/).filter(
      (line) =>
        own.some((one) => isVatOf(line.debitMinor, one.debitMinor)) ||
        // Of all cars together, or also of the excise among the costs.
        [0, ...others.map(({ debitMinor }) => debitMinor)].some((minor) =>
          isVatOf(line.debitMinor, sum(own, 'debitMinor') + minor),
        ) ||
        (belongsTo(line, car) && !isOfOther(line.debitMinor)),
    );
    const isMoved = (minor: number) =>
      days.some(
        (line) =>
          line.accountCode.startsWith('191') &&
          line.creditMinor === minor &&
          under(days, /^(?:25|[67])/).some(
            (other) => voucherOf(other) === voucherOf(line) && other.debitMinor === minor,
          ),
      );
    const minor = sum(vat, 'debitMinor');
    return minor && !isMoved(minor) && !isTakenBack(car, days) ? [{ car, minor }] : [];
  });
}

export const carsWithVat = (cars: readonly VoucherLine[], days: readonly VoucherLine[]): FindingItem[] =>
  vatOfCars(cars, days).map(({ car, minor }) => ({
    anahtar: `binek-kdv:${voucherOf(car)}`,
    severity: ONEM_KARSILASTIRMA.fark,
    title: `Binek otomobilin KDV’si indirilmiş olabilir: ${formatTRY(fromMinor(minor))}`,
    description: `${told(car)} yanında ${formatTRY(fromMinor(minor))} KDV indirilecek KDV’ye yazılmış. Binek otomobilin alış KDV’si indirilemez; aracın maliyetine ya da gidere girer.`,
    action:
      'Ruhsata bakın: binek otomobilse KDV’yi 191 hesabından çıkarın ve KDV beyannamesini düzeltin. Kamyonet, kamyon gibi bir araçsa ya da otomobil kiralama veya taksi işletmesinde kullanılıyorsa bulguyu kabul edin.',
    basis: 'KDVK md. 30/b',
    figures: [tutar('İndirilen KDV', minor)],
    sourceRef: null,
  }));

/** Goods that came, were found or were made, and cost nothing. */
const REALLY_CAME =
  /\b(?:sayim|fazla|bulun|bedelsiz|promosyon|numune|hibe|bagis|hurda|iade|iskonto|prim|ikram|uretim|dogum|dogan|hasat|fire|kur fark|sigorta|tazminat)/;
const MAIN_CODE = 3;
const STOCKS = /^15[0-3]/;
export const OTHER_INCOMES: readonly string[] = ['602', '649', '671', '679'];

export function besideStocks(incomes: readonly VoucherLine[], stocks: readonly VoucherLine[]): VoucherLine[] {
  const vouchers = new Set(under(stocks, STOCKS).map(voucherOf));
  return incomes.filter((line) => vouchers.has(voucherOf(line)));
}

/** Stocks that were raised by an income alone. */
export const raisedStocks = (incomes: readonly VoucherLine[], days: readonly VoucherLine[]): VoucherLine[] =>
  incomes.filter((income) => {
    const own = days.filter((line) => voucherOf(line) === voucherOf(income) && belongsTo(line, income));
    return (
      isWhole(own) &&
      own.every(({ accountCode, debitMinor }) =>
        debitMinor > 0 ? STOCKS.test(accountCode) : OTHER_INCOMES.includes(accountCode.slice(0, MAIN_CODE)),
      ) &&
      !own.some((line) => REALLY_CAME.test(textOf(line)))
    );
  });

export const stocksAboveCost = (incomes: readonly VoucherLine[]): FindingItem[] =>
  byMonth(incomes, (own, month) => {
    const minor = sum(own, 'creditMinor');
    const texts = own.map((line) => `${told(line)} ${formatTRY(fromMinor(line.creditMinor))}`);
    return {
      anahtar: `stok-deger-artisi:${month}`,
      severity: ONEM_KARSILASTIRMA.fark,
      title: `Stok, gelir yazılarak artırılmış: ${formatTRY(fromMinor(minor))}`,
      description: `${listed(texts)} karşılığında yalnız stok hesabı borçlanmış. Stok maliyet bedeliyle değerlenir; değer artışı gelir yazılırsa satılmamış maldan vergi ödenir.`,
      action:
        'Değer artışıysa kaydı iptal edin. Sayım fazlası ya da bedelsiz gelen malsa bulguyu kabul edin.',
      basis: 'VUK md. 274',
      figures: [tutar('Gelir yazılan tutar', minor)],
      sourceRef: null,
    };
  });
