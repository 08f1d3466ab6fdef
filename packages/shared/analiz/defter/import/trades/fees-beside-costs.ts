// What somebody earns by his work, beside what that cost him: neither needs to say which it is, as long as the other does.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import type { ExpenseCategory } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, numberIn, synonymLookup } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { OWN_PRICE, PAID_BY, PAYS_FOR_IT } from '../kinds/words.ts';
import { jobMoneyIn } from './job-money.ts';

/** "Ders Ücreti", "İşçilik": what work brings. */
const FEE = /^(?:(?!net|brut|gecis)\w+ ){0,2}ucreti?$|^iscilik$/;
/** What a client pays. */
const PRICE = /^(?:(?:toplam|genel|satis) )*(?:tutar|fiyat|bedel)i?$|^toplam$/;
/** Beside "Gider" it is what came in. */
const MONEY = /^para$/;
const PLAIN = /^(?:\w+ )?(?:gider|masraf)(?:i|ler|lar|leri|lari)?$|^maliyeti?$/;
/** Who pays for work pays for its material and journeys as well, but not for what any business runs on. */
const OWN_COSTS: readonly (ExpenseCategory | null)[] = [
  'kira',
  'personel',
  'enerji_iletisim',
  'tasit',
  'sigorta',
];
const OWN_COST =
  /^(?:ogs|otoyol|kopru|otopark|market|toptanci|reklam)$|^(?:usta|kalfa|cirak|eleman|sofor|garson)(?:lar)?[ny]?[ae]?$/;

/** All that work brought, beside which nothing else came in: a courier's "Kazanç", a musician's "Kaşe". */
const EARNED = /^(?:(?:gunluk|aylik|toplam) )?(?:kazanc|kase|hakedis)i?$/;
/** And what a customer paid for a job. */
const OF_JOB = /^(?:fiyat|para|bedel)i?$|^(?:gelir|hasilat|ciro)(?:ler)?$/;
/** What a school sells besides. */
const FOR_PUPILS = /^(?:yemek|kahvalti|kitap|kirtasiye|forma|servis)/;
const JOB = /^(?:(?:yapilan )?(?:is|islem)|ariza)$/;
/** What came on top, was kept back or tells how it was paid. */
const NOT_SPENT =
  /\b(?:prim|bonus|bahsis|ek|deste[kg]\w*|toplam\w*|kar|kesinti\w*|komisyon\w*|indirim\w*|iskonto\w*|iade\w*|oden\w*|odeme|tahsil\w*|alin\w*|yatan|gelen|kalan|bakiye|borc\w*|avans|kapora|pesinat|devir|kasa|ciro|satis|hasilat|gelir|ucret\w*|fiyat\w*|bedel\w*|tutar\w*)\b/;

/** Wages and what a subcontractor is paid are called so, too, and what a shop's takings leave. */
export const EARNED_BY_OTHERS =
  /\b(?:sgk|ssk|issizlik|gv|dv|brut|net|gun|personel|taseron|soyad\w*|eleman)\b/;
const TURNOVER = /\b(?:toplam|ciro|hasilat|satis|gelir|kasa)/;

/** Who mends or sews charges no meals; a school and a hotel do. */
const MEAL = /^(?:yemek|kahvalti|cay)$/;
const LABOUR = /^iscilik$/;

/** What an insurer pays for a patient, and which car it was. */
const OF_OTHERS = /\bodeme|^arac\b/;

/** "Yakıt" and "HGS ücreti"; a mere "Ücret" is a wage elsewhere. */
function isOwnCost(text: string): boolean {
  const noun = text.replace(/ ucreti$/, '');
  return (
    PLAIN.test(noun) ||
    OWN_COST.test(noun) ||
    (!FEE.test(noun) && !OF_OTHERS.test(noun) && OWN_COSTS.includes(synonymLookup(CATEGORY_SYNONYMS, noun)))
  );
}

/** "Muhasebe Ücreti", "Noter Ücreti" */
const isChargedByOthers = (text: string): boolean =>
  !OWN_PRICE.test(text) && isOrdinaryCost(text.replace(/ ?ucreti?$/, ''));

/** "Kira" beside an amount without a cost tells that the amount was spent itself. */
const namesCost = (row: Row, earned: number, costs: readonly number[]): boolean =>
  !numberIn(row, earned).isZero() &&
  sumOf(row, costs).isZero() &&
  row.some((cell) => isOrdinaryCost(normalizeImportText(cell)));

/** Says of a fee that it was earned and of the costs beside it that they were spent; what was paid of the fee is a part of it. */
export function withFeesBesideCosts(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const isOfLabour = texts.some((text) => LABOUR.test(text));
  const isOfJobs = texts.some((text) => PAYS_FOR_IT.test(text) || JOB.test(text));
  const isOfOthers = texts.some(
    (text) => EARNED_BY_OTHERS.test(text) || (TURNOVER.test(text) && !EARNED.test(text)),
  );
  const isWhole = (text: string) => (EARNED.test(text) && !isOfOthers) || (isOfJobs && OF_JOB.test(text));
  const isBesideWhole = texts.some(isWhole);
  const earned = isOfOthers ? -1 : texts.findIndex((text) => EARNED.test(text));
  const isPartOf = (row: Row, column: number) => numberIn(row, column).lt(numberIn(row, earned));
  // Beside a whole anything else was spent, as long as some jobs needed none of it or its name says so.
  const isOfPupils = texts.some((text) => /^(?:ogrenci|kursiyer)\b/.test(text));
  const isSpentOn = (text: string) =>
    !isWhole(text) &&
    !(isOfPupils && FOR_PUPILS.test(text)) &&
    ![NOT_SPENT, PAID_BY].some((one) => one.test(text)) &&
    (isOrdinaryCost(text) ||
      below.some((row) => numberIn(row, texts.indexOf(text)).isZero()) ||
      (earned >= 0 && below.every((row) => isPartOf(row, texts.indexOf(text)))));
  const isCost = (text: string) =>
    isOwnCost(text) || (isOfLabour && MEAL.test(text)) || (isBesideWhole && isSpentOn(text));
  const mayBePieces = (text: string) =>
    !isWhole(text) && !NOT_SPENT.test(text) && !synonymLookup(CATEGORY_SYNONYMS, text);
  const job = headerRow < 0 || isSaidOf(sheet) ? null : jobMoneyIn({ texts, below }, isCost, mayBePieces);
  if (!job?.costs.length) return sheet;
  const { price, paid, owed, counted, costs } = job;
  const name = texts[price] ?? '';
  const isPlain = costs.every((column) => PLAIN.test(texts[column] ?? ''));
  const isOfClients = paid >= 0 || texts.some((text) => PAYS_FOR_IT.test(text));
  // Without a client "İşçilik;Yakıt" and "Avukat Ücreti;Kira" may be costs alike, and of "Tutar;Gider" only its user knows.
  const ofClients = isPlain ? [FEE, MONEY, PRICE] : [FEE];
  // So many parcels were paid for.
  const ofWork = counted.length ? [FEE] : [];
  const names = isOfClients ? ofClients : isPlain ? [FEE, MONEY, OWN_PRICE] : ofWork;
  const isSpent = () => isChargedByOthers(name) || below.some((row) => namesCost(row, price, costs));
  const isEarned =
    (isWhole(name) || names.some((one) => one.test(name))) && (isOfClients || isWhole(name) || !isSpent());
  if (!isEarned) return sheet;
  // What came of it is known by no other word beside costs.
  const named = headings.map((heading, column) => (column === paid ? 'Tahsil edilen' : heading));
  return withColumnsSaid(
    { ...sheet, rows: sheet.rows.with(headerRow, named) },
    placedIn(sheet.rows, [
      { column: price, side: 'gelir' },
      ...costs.map((column) => ({ column, side: 'gider' as const })),
      ...[owed, ...counted].map((column) => ({ column, side: 'sayilmaz' as const })),
    ]),
  );
}

/** "Ödediği", "Yatan", "Verdiği", "Aldığım": what came of a fee. */
const CAME =
  /^(?:ode(?:digi|di|ndi)|yat(?:an|irdigi|irilan|irdi)|ver(?:digi|di|ilen)|al(?:digim|dim|indi|inan)|gelen)(?: (?:tutar|ucret|para|miktar)i?)?$/;
const ASKED = /\b(?:ucret|bedel)i?$/;

/** What never is more than a fee beside it, and mostly all of it, was paid of that: it isn't earned once more. */
export function withPaidOfFee(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const named = (name: RegExp) => texts.flatMap((text, column) => (name.test(text) ? [column] : []));
  const [paid = -1, anotherPaid] = named(CAME);
  // "Alınan ücret" alone is the fee itself.
  const [fee = -1, anotherFee] = named(ASKED).filter((column) => column !== paid);
  const isAll = below.filter((row) => numberIn(row, paid).eq(numberIn(row, fee)));
  const isOfFee =
    paid >= 0 &&
    fee >= 0 &&
    anotherPaid === undefined &&
    anotherFee === undefined &&
    below.length > 1 &&
    below.every((row) => numberIn(row, paid).lte(numberIn(row, fee))) &&
    isAll.length * 2 > below.length &&
    isAll.some((row) => !numberIn(row, fee).isZero());
  return isOfFee ? { ...sheet, rows: sheet.rows.with(headerRow, headings.with(paid, 'Ödenen')) } : sheet;
}
