// What somebody earns by his work, beside what that cost him: neither needs to say which it is, as long as the other does.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import type { ExpenseCategory } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, numberIn, synonymLookup } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { DUES, MEMBER, OWN_PRICE, PAYS_FOR_IT } from '../kinds/words.ts';

/** "Ders Ücreti", "İşçilik": what work brings. */
const FEE = /^(?:(?!net|brut|gecis)\w+ ){0,2}ucreti?$|^iscilik$/;
/** What a client pays. */
const PRICE = /^(?:(?:toplam|genel|satis) )*(?:tutar|fiyat|bedel)i?$|^toplam$/;
/** Beside "Gider" it is what came in. */
const MONEY = /^para$/;
const PLAIN = /^(?:gider|masraf)(?:i|ler|lar|leri|lari)?$/;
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

/** What an insurer pays for a patient, and which car it was. */
const OF_OTHERS = /\bodeme|^arac\b/;

const PAID_BEFORE = /^(?:on odeme|kapora|pesinat|avans)$/;
const OWED = /^(?:kalan|bakiye|borc|kalan (?:borc|tutar|bakiye|odeme))$/;
const COUNTED =
  /\b(?:no|numara\w*|sira|ade[td]\w*|sayi\w*|miktar\w*|parca|saat\w*|km|tel\w*|gsm|birim\w*|tanesi)\b/;
/** Taxes have readers of their own, and so has what was paid to staff, for a client or for a flat. */
const OTHERWISE =
  /\b(?:kdv|stopaj|vergi|tevkifat|matrah|maas)\b|^(?:personel|calisan|isci|muvekkil|kiraci|tedarikci|satici|firma|cari)\b/;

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

/** Says of a fee that it was earned and of the costs beside it that they were spent; a deposit and its rest are parts of the fee. */
export function withFeesBesideCosts(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  if (
    headerRow < 0 ||
    isSaidOf(sheet) ||
    texts.some((text) => [OTHERWISE, DUES, MEMBER].some((one) => one.test(text)))
  )
    return sheet;
  const textOf = (column: number) => texts[column] ?? '';
  const money = [...texts.keys()].filter(
    (column) => textOf(column) && !COUNTED.test(textOf(column)) && holdsAmounts(below, column),
  );
  const costs = money.filter((column) => isOwnCost(textOf(column)));
  const [before = -1, anotherBefore] = money.filter((column) => PAID_BEFORE.test(textOf(column)));
  const [owed = -1, anotherOwed] = money.filter((column) => OWED.test(textOf(column)));
  const [earned = -1, another] = money.filter((column) => ![...costs, before, owed].includes(column));
  const isPlain = costs.length > 0 && costs.every((column) => PLAIN.test(textOf(column)));
  const isOfClients = texts.some((text) => PAYS_FOR_IT.test(text));
  // Without a client "İşçilik;Yakıt" and "Avukat Ücreti;Kira" may be costs alike, and of "Tutar;Masraf" only its user knows.
  const ofClients = isPlain ? [FEE, MONEY, PRICE] : [FEE];
  const names = isOfClients ? ofClients : isPlain ? [FEE, MONEY, OWN_PRICE] : [];
  const isSpent = () =>
    isChargedByOthers(textOf(earned)) || below.some((row) => namesCost(row, earned, costs));
  const isEarned = names.some((name) => name.test(textOf(earned))) && (isOfClients || !isSpent());
  const arePaidOf =
    before < 0 && owed < 0
      ? true
      : below.every((row) => numberIn(row, before).plus(numberIn(row, owed)).eq(numberIn(row, earned)));
  const isOther = [another, anotherBefore, anotherOwed].some((column) => column !== undefined);
  if (!costs.length || !isEarned || !arePaidOf || isOther) return sheet;
  // What came of it before is known by no other word beside costs.
  const named = headings.map((heading, column) => (column === before ? 'Tahsil edilen' : heading));
  return withColumnsSaid(
    { ...sheet, rows: sheet.rows.with(headerRow, named) },
    placedIn(sheet.rows, [
      { column: earned, side: 'gelir' },
      ...costs.map((column) => ({ column, side: 'gider' as const })),
      { column: owed, side: 'sayilmaz' },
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
  const [fee = -1, anotherFee] = named(ASKED);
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
