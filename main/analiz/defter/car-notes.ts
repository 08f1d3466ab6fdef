// What a book deducts of passenger cars that their owner merely drives himself.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { lowersNoProfit } from '#shared/analiz/defter/fines.ts';
import { costCategoryOf } from '#shared/analiz/defter/import/headings/cells.ts';
import { nameKey } from '#shared/analiz/defter/import/judged/unclear-entries.ts';
import {
  BURNT_ELSEWHERE,
  isSpentOnCar,
  mayNameCar,
  namesCar,
  namesCarsRent,
  namesHiredCar,
  namesLargerVehicle,
  namesVehicle,
  OPERATES_CARS,
} from '#shared/analiz/defter/larger-vehicles.ts';
import { PASSENGER_CAR_COSTS_CODE, PASSENGER_CAR_RENT_CODE } from '#shared/analiz/defter/parameters.ts';
import { monthOf } from '#shared/dates/months.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { warningLimit } from '#shared/parametre/warning-limit.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { monthsOf, unpartedCosts } from './parted-costs.ts';
import { vehicleTaxReader } from './vehicle-tax.ts';

const OF_CAR = /\b(?:binek|oto|otomobil\w*|arac\w*|tasit\w*|akaryakit\w*|yakit\w*)\b/;
const OF_OTHER_LIMITS = /\b(?:kira|amortisman)/;
export const RENTS_CARS = /^7711/;
/** Whoever mends or sells cars buys parts for those of others. */
export const TRADES_IN_CARS = /^(?:45|953)/;
/** What a haulier drives is a lorry, or a minibus on its line, unless it is named as a car. */
export const DRIVES_LARGER = /^49(?:4|31|39)/;
/** No car is one, though its tax is deducted as little (MTVK md. 14). */
const RIDES = /^532/;
const OF_MOTORCYCLE = /\b(?:motosiklet|scooter|moped)|\bmotor(?:un|u)? (?:benzin|yakit)/;
const DRIVEN = /\b(?:(?:akar)?yakit|benzin|mazot|motorin|lpg|hgs|ogs|kendi)/;

const isOfVehicle = ({ kind, expenseCategory, description, counterparty }: BookEngineEntry): boolean =>
  kind === 'gider' &&
  (expenseCategory === 'tasit' || (expenseCategory !== 'kira' && isSpentOnCar(description, counterparty)));

const totalOf = (entries: readonly BookEngineEntry[], part: (entry: BookEngineEntry) => Decimal): string =>
  formatMoney(entries.reduce((sum, entry) => sum.plus(part(entry)), ZERO));

const isDescribed = (pattern: RegExp, { description }: BookEngineEntry): boolean =>
  pattern.test(normalizeImportText(description));

/** Nobody else earns by it. */
const LIVES_BY_CAR =
  /\b(?:surucu|direksiyon|ehliyet) (?:kurs|egitim|ders|aday)|\btaksi(?:cilik|nin|m|min)? (?:hasilat|gelir|kazanc)/;
/** Whoever earns less than a tenth so cleans a driving school or paints its sign. */
const FEWEST = 10;
const CARRIES_PASSENGERS =
  /\btaksi(?:cilik)?(?:$| (?:(?:plaka|yolcu)\w* )?(?:ucret|hizmet|tasi|kira|isletme))|\byolcu (?:tasi|hasilat|gelir|ucret)|\b(?:hava ?(?:liman|alan)\w*|otel\w*|yolcu|vip|misafir|turist|musteri|sehir ici|sehirlerarasi) transfer/;
const DRIVES_STAFF = /\b(?:ogrenci|okul|personel|isci) (?:servis|tasi)/;
const RENT_A_CAR = /\brent ?a ?car\b/;
/** "Araç kiralama komisyonu", "Rent a car yazılımı" */
const FOR_OTHERS = /\b(?:komisyon|aracilik|yazilim|program|web|site|reklam|tabela|yansit)/;

/**
 * The digits of its code. Without one, who runs cars is known by what he earns: a shop's or a hotel's few transfers and hired
 * cars make no trade.
 */
function tradeOf(naceCode: string | null, entries: readonly BookEngineEntry[]): string {
  const code = naceCode?.replace(/\D/g, '');
  if (code) return code;
  const earned = new Map<string, Decimal>();
  for (const { kind, description, amount } of entries)
    if (SALES_KINDS.includes(kind)) earned.set(description, amount.plus(earned.get(description) ?? ZERO));
  const sales = [...earned].map(([description, sum]) => ({ text: nameKey(description), sum }));
  const sumOf = (some: typeof sales) => some.reduce((all, { sum }) => all.plus(sum), ZERO);
  const byCar = sumOf(sales.filter(({ text }) => LIVES_BY_CAR.test(text)));
  if (byCar.gt(0) && byCar.times(FEWEST).gte(sumOf(sales))) return '4932';
  const isMost = (isMeant: (text: string) => boolean) =>
    sales
      .reduce(
        (rest, { text, sum }) => (isMeant(text) && !FOR_OTHERS.test(text) ? rest.plus(sum) : rest.minus(sum)),
        ZERO,
      )
      .gt(0);
  const isHire = (text: string) =>
    RENT_A_CAR.test(text) || (text.includes('kira') && namesCarsRent(text) && !namesLargerVehicle(text));
  if (isMost(isHire)) return '7711';
  if (isMost((text) => DRIVES_STAFF.test(text))) return '4939';
  return isMost((text) => CARRIES_PASSENGERS.test(text) || isHire(text)) ? '4932' : '';
}

const withVat = (entries: readonly BookEngineEntry[]): BookEngineEntry[] =>
  entries.filter((entry) => entry.kind === 'demirbas' && !entry.vat.isZero() && namesCar(entry.description));

/** Passenger cars that were booked with their VAT, which nobody but their trade deducts (KDVK md. 30/b). */
export const carsWithVat = (
  naceCode: string | null,
  entries: readonly BookEngineEntry[],
): BookEngineEntry[] => (OPERATES_CARS.test(tradeOf(naceCode, entries)) ? [] : withVat(entries));

const isTax = ({ description }: BookEngineEntry) => taxesNamedIn(description).has('mtv');

/** What somebody spends on a van of his own, as against one that carried something for him. */
const SPENT_ON_OWN =
  /\b(?:yakit|akaryakit|mazot|motorin|lastik|lastig|bakim|tamir|onarim|muayene|kasko|sigorta|yikama|yag|aku|fren|balata|amortisman|mtv)/;

/** "Vinç kirası", "JCB kepçe çalışması": its diesel is no car's. */
const MACHINE_HIRED_OUT =
  /\b(?:vinc|kepce|ekskavator|forklift|loder|greyder|silindir|bicerdover|is makinesi|traktor|kamyon)\w*\b.* (?:kira|calisma|hizmet|yevmiye)/;

/**
 * Whether a book tells of nothing but vans and lorries: by its assets, by the tax that it paid, or by what it spent on them.
 * Then what names none was spent on them, too.
 */
function drivesOnlyLarger(
  costs: readonly BookEngineEntry[],
  entries: readonly BookEngineEntry[],
  owned: readonly BookEngineEntry[],
  yearBefore: readonly BookEngineEntry[],
  taxedAs: ReturnType<typeof vehicleTaxReader>,
  mayHaveCar: boolean,
): boolean {
  const spent = [...yearBefore, ...entries].filter(({ kind }) => kind === 'gider' || kind === 'kkeg');
  const taxes = spent.filter(isTax).map(taxedAs);
  const mayBeCar = ({ description }: BookEngineEntry) =>
    namesCar(description) || mayNameCar(description) || namesHiredCar(description);
  if (taxes.includes('car') || [...owned, ...entries].some(mayBeCar)) return false;
  const isLarger = ({ description }: BookEngineEntry) => namesLargerVehicle(description);
  const hiresOutMachine = (entry: BookEngineEntry) =>
    SALES_KINDS.includes(entry.kind) && isDescribed(MACHINE_HIRED_OUT, entry);
  if (taxes.includes('larger') || owned.some(isLarger) || entries.some(hiresOutMachine)) return true;
  const isOwn = (entry: BookEngineEntry) => isLarger(entry) && isDescribed(SPENT_ON_OWN, entry);
  if (!mayHaveCar && spent.some(isOwn)) return true;
  const sumOf = (some: readonly BookEngineEntry[]) =>
    some.reduce((sum, { amount }) => sum.plus(amount), ZERO);
  const ofLarger = entries.filter((entry) => isOfVehicle(entry) && isLarger(entry));
  return new Set(ofLarger.map(({ date }) => monthOf(date))).size > 1 && sumOf(ofLarger).gt(sumOf(costs));
}

/** A book seldom tells a car from a van: its user is reminded of what the law leaves of a car's costs. */
export function carNotes(
  db: Db,
  naceCode: string | null,
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
  assetsOwned: () => readonly BookEngineEntry[],
  yearBefore: () => readonly BookEngineEntry[],
): string[] {
  const trade = tradeOf(naceCode, entries);
  if (RENTS_CARS.test(trade)) return [];
  const own = entries.filter(
    (entry) =>
      entry.date >= startDate &&
      entry.date <= endDate &&
      !namesLargerVehicle(entry.description) &&
      (!DRIVES_LARGER.test(trade) || namesCar(entry.description)),
  );
  const ofVehicles = own.filter(
    (entry) =>
      isOfVehicle(entry) &&
      !isTax(entry) &&
      !isDescribed(BURNT_ELSEWHERE, entry) &&
      (namesCar(entry.description) || !(RIDES.test(trade) || isDescribed(OF_MOTORCYCLE, entry))) &&
      (!TRADES_IN_CARS.test(trade) || isDescribed(DRIVEN, entry)),
  );
  const named = new Set(ofVehicles.map(({ description }) => nameKey(description)));
  const rests = own.filter(
    (entry) =>
      entry.kind === 'kkeg' &&
      !isTax(entry) &&
      !lowersNoProfit(entry.description) &&
      !isDescribed(OF_OTHER_LIMITS, entry) &&
      // A car's insurance is another cost.
      (costCategoryOf({ ...entry, vatMinor: 0 }) ??
        ((isDescribed(OF_CAR, entry) || named.has(nameKey(entry.description))) && 'tasit')) === 'tasit',
  );
  const bought = withVat(own);
  const ofTax = own.filter((entry) => entry.kind === 'gider' && isTax(entry));
  const unnamedCosts = [...ofVehicles, ...ofTax];
  // Vans burn no petrol, and whoever has told a part of his costs as not deductible has a car beside one.
  const mayHaveCar =
    TRADES_IN_CARS.test(trade) ||
    rests.length > 0 ||
    ofVehicles.some((entry) => isDescribed(/\bbenzin/, entry));
  const isOfLarger =
    unnamedCosts.length > 0 &&
    drivesOnlyLarger(
      unnamedCosts,
      entries,
      assetsOwned(),
      yearBefore(),
      vehicleTaxReader(legalParameterSet(db).set),
      mayHaveCar,
    );
  const [running, taxes] = isOfLarger ? [[], []] : [ofVehicles, ofTax];
  const notes: string[] = [];
  if (taxes.length)
    notes.push(
      `Motorlu taşıtlar vergisi (${totalOf(taxes, ({ amount }) => amount)}) kazançtan düşüldü. Otomobil ve motosikletin vergisi gider yazılamaz (MTVK md. 14): kaydı iptal edip kanunen kabul edilmeyen gider türüyle yeniden ekleyin. Minibüs, kamyonet ve kamyonunki yazılabilir.`,
    );
  if (OPERATES_CARS.test(trade)) return notes;
  const { set } = legalParameterSet(db);
  const lawDay = lawDayOf(endDate.slice(0, 4));
  const ofRent = warningLimit(set, PASSENGER_CAR_RENT_CODE, lawDay);
  const rentLimit = ofRent?.value;
  const hired = own.filter(
    ({ kind, amount, description }) =>
      kind === 'gider' &&
      rentLimit?.lt(amount) &&
      // What is left of several cars' rent.
      !amount.mod(rentLimit).isZero() &&
      namesHiredCar(description),
  );
  if (ofRent && rentLimit && hired.length)
    notes.push(
      `Araç kirasının tamamı (${totalOf(hired, ({ amount }) => amount)}) kazançtan düşüldü. Binek otomobilin aylık kirasının ${ofRent.remark ? 'yılın sınırını aşan kısmı' : `${formatMoney(rentLimit)} üstü`} indirilemez (GVK md. 40/1 ve 68/5): kaydı iptal edip sınıra kadarını gider, aşan ${ofRent.remark ? 'kısım' : totalOf(hired, ({ amount }) => amount.minus(rentLimit))} ile KDV’sini kanunen kabul edilmeyen gider türüyle yeniden ekleyin. Yük taşıtında ya da tutar birkaç aracın veya ayınsa bir şey yapmayın.${ofRent.remark ? ` ${ofRent.remark}` : ''}`,
    );
  const rate = parameterDecimal(resolveParameter(set, PASSENGER_CAR_COSTS_CODE, lawDay));
  const whole = rate ? unpartedCosts(running, rests, rate) : running;
  const ownsVehicle = [...assetsOwned(), ...entries].some(({ kind, description }) =>
    kind === 'demirbas' ? namesVehicle(description) : kind === 'gider' && namesHiredCar(description),
  );
  if (whole.length)
    notes.push(
      `Taşıt giderlerinin tamamı (${totalOf(whole, ({ amount }) => amount)}, ${monthsOf(whole)}) kazançtan düşüldü. Binek otomobil giderinin ${rate ? `en çok ${formatPercent(rate, 0)} kadarı` : 'yalnız bir kısmı'} indirilir (GVK md. 40/5 ve 68/5): kaydı iptal edip bu kadarını gider, kalanını kanunen kabul edilmeyen gider türüyle yeniden ekleyin; yalnız kalanını eklemek kazancı değiştirmez. ${ownsVehicle ? '' : 'Araç işletmeye kayıtlı ya da kiralık değilse hiçbir gideri indirilmez: kayıtlarını iptal edin. '}Kamyonet gibi yük taşıtında bu sınır yoktur: giderlerinden birinin açıklamasına taşıtın adını yazın.`,
    );
  if (bought.length)
    notes.push(
      `Binek otomobilin alış KDV’si (${totalOf(bought, ({ vat }) => vat)}) indirilecek KDV’ye girdi. Bu KDV indirilemez; gider ya da maliyet yazılır (KDVK md. 30/b): otomobili KDV’siz kaydedin.`,
    );
  const unnamed = own.filter(
    (entry) =>
      entry.kind === 'demirbas' &&
      !entry.vat.isZero() &&
      !bought.includes(entry) &&
      mayNameCar(entry.description),
  );
  if (unnamed.length)
    notes.push(
      `Alınan aracın KDV’si (${totalOf(unnamed, ({ vat }) => vat)}) indirilecek KDV’ye girdi. Araç binek otomobilse bu KDV indirilemez (KDVK md. 30/b): aracı KDV’siz kaydedin. Kamyonet, kamyon ya da minibüsse açıklamasına bunu yazın.`,
    );
  return notes;
}
