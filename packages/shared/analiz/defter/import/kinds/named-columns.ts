// Which columns name a kind, or may be one by what stands beside them.
import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { cellText } from '../../../../sheets/sheet.ts';
import { DEFAULT_CURRENCY } from '../../../../text/display.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { uncountedBy } from '../../uncounted.ts';
import { CATEGORY_SYNONYMS, kindNamed, synonymLookup } from '../headings/cells.ts';
import { EARNED, matchColumn, PRICE, sideOfVat } from '../headings/layout.ts';
import { isCommissionEarned } from '../judged/unclear-entries.ts';
import type { HeadedRows, ListOwner } from './headed-rows.ts';
import { isFlat, RENT_PAID, rentOf, withoutHome } from './homes.ts';
import { isReadAs, type KindColumn } from './kind-column.ts';
import { arePrices, DRIVEN, holdsMoney, isGivenAway } from './measures.ts';
import {
  DUES_OF_PLACE,
  HOLDS_MEASURES,
  MEAL_CARD,
  NO_KIND,
  OF_MONTH,
  PAID_BY,
  PAID_OR_SOLD,
  PAYS_FOR_IT,
  RESULT,
  TOLD_BY_HEAD,
  TRADE,
  TURNOVER,
  WORK_DONE,
} from './words.ts';

/** Who pays for fuel and roads and lists no other turnover earns it; who sells something pays it. */
const FREIGHT =
  /^(?:navlun|(?:sefer|tasima|nakliye|yuk|hafriyat)(?= (?:bedel|ucret)i$))(?: (?:bedeli|ucreti|tutari))?$/;

/** "Satış matrahı" is what was sold. */
const SIDES_BASE =
  /^((?:\w+ )?(?:satis|alis|alim|gelir|gider|masraf|hasilat)\w*)(?: (?:tutari|bedeli))? (?:matrahi?|kdv haric|kdvsiz)$/;

const SIDES_RATE = /\b(?:satis|alis|alim)\b.*%|%.*\b(?:satis|alis|alim)\b/;

/** A client gives it for what his case will cost; a building collects it. */
const FOR_OUTLAYS = /^(?:gider|harc)\w* avans/;

/** An insurance pays for a damage, "kiralama" doesn't say whether something is let or rented, nor "Kurs ücreti" who was taught. */
const MAY_BE_RECEIVED =
  /^(?:(?:ozel )?ders|kurs|etut|seans|antrenman|uyelik|giris|masaj|servis)\w* ucret\w*$|\bkiralama(?:si)?(?: (?:hizmet|bedel|ucret|komisyon)\w*)?$|\b(?:sigorta|kasko|hasar)\w* (?:tazminat|odeme)\w*$|\b(?:promosyon|tesvik|destek|destegi|hibe|odul|iadesi)\w*$/;

/** What a bank or a platform keeps of the takings. */
const CHARGES = /^(pos|banka|kart|platform|komisyon|kargo|reklam) kesinti(?:si|leri)?$/;

/** Not what is withheld for the state or from a wage. */
const CHARGED =
  /^(?!.*\b(?:vergi|stopaj|gv|gelir|kdv|damga|sgk|bag ?kur|prim|yasal|maas|personel|avans|icra|toplam|fire)\b)(\w+(?: \w+)?) kesinti(?:si|leri)?$/;

/** Documents come in and go out; "Müşteriden alınan" is money. */
const MOVED = /\w (?:alinan|verilen|gelen|giden)\b|^(?:alinan|verilen|gelen|giden) (?!fatura)/;

/** A shop pays for what it got. */
const GOODS_TAKEN = /^(?:alinan|gelen) (?:mal|malzeme|urun|emtia)(?:lar|ler)?$/;

/** What an institution pays for patients is no premium. */
const FROM_INSTITUTION = /^(?:sgk|kurum|sigorta)(?: ?[dt]an)? (?:gelen|alinan|yatan)\b/;

const kindOfColumn = (text: string): BookEntryKind | null => {
  if (FROM_INSTITUTION.test(text)) return 'gelir';
  const kind = kindNamed(text);
  // A gift that was made is no income, and who pays a plain fine depends on what stands beside it.
  if (/ verilen$|^ceza(?:si|lar|lari)?$/.test(text)) return null;
  if (CHARGES.test(text)) return 'gider';
  if (/\w ciro(?:su)?$/.test(text)) return 'emtia_satis';
  if (/\w alim$/.test(text)) return kindNamed(`${text}i`);
  return kind === 'gelir' || GOODS_TAKEN.test(text) || !MOVED.test(text)
    ? kind
    : kindNamed(text.replace(MOVED, ' '));
};

/** Whoever is paid rents and no more owes the dues behind them. */
const isLoneTotal = (total: string, headings: readonly string[]): boolean => {
  const sideOf = (text: string) => {
    if (sideOfVat(text)) return null;
    const kind = kindNamed(text) ?? (synonymLookup(CATEGORY_SYNONYMS, text) ? 'gider' : null);
    return (PAID_BY.test(text) && !RESULT.test(text)) || (kind !== null && SALES_KINDS.includes(kind))
      ? 'received'
      : kind && 'spent';
  };
  return headings.every((text) => text === total || sideOf(text) !== sideOf(total));
};

/** Part of an amount; beside its turnover a café's meal cards are part of that. */
function isWayToPay(text: string, headings: readonly string[]): boolean {
  return (
    PAID_BY.test(text) ||
    (PAID_OR_SOLD.test(text) && headings.some((other) => PAID_BY.test(other.replace(/ tutari$/, '')))) ||
    (MEAL_CARD.test(text) && headings.some((other) => TRADE.test(other)))
  );
}

/** A heading without those words that elsewhere tell of no amount, but here of which one it is. */
function withoutWhich(text: string, column: number, { headings, own, below }: HeadedRows): string {
  const hasRates = headings.some((one) => SIDES_RATE.test(one));
  const hasGross = headings.some((one) => /\bbrut\b/.test(one));
  return (
    withoutHome(hasRates ? text : rentOf(text, headings).replace(SIDES_BASE, '$1'))
      .replace(/ tutari$/, '')
      .replace(TOLD_BY_HEAD, '')
      .replace(DRIVEN, (driven) => (arePrices(below, column) ? '' : driven))
      // Of several flats each has a column.
      .replace(/^(?:(?:daire|kat|blok|no) ?\w{1,3}|\w blok) (?=(?:kira|aidat)(?:si|lari)?$)/, '')
      .replace(/.+/, (flat) => (isFlat(flat) ? '' : flat))
      .replace(/^toplam (?=(?:hasilat|ciro)$)/, '')
      .replace(/^toplam (?=(?:satis|gelir|gider|masraf|alis)(?:lar|ler|i)?$)/, (total) =>
        isLoneTotal(text, own) ? '' : total,
      )
      .replace(/^((?:kira|dukkan|magaza|is ?yeri|ofis|buro|depo)(?: ?\d{1,2})?) brut$/, '$1')
      // Without its tax, which stands beside it.
      .replace(/^(?:net )?(kira|(?:\w+ )*maas(?:i|lar|lari)?)(?: net)?$/, (net, paid) =>
        hasGross ? net : paid,
      )
      // The tax that was withheld from one's own rent or wages.
      .replace(/\bstopaj\w* (?=gideri$)/, '')
      .replace(/^brut (?=kira$)/, (gross) => (headings.some((one) => EARNED.test(one)) ? '' : gross))
      // Not what is withheld for the state.
      .replace(CHARGED, '$1')
      .replace(/^(?:kur|vade|fiyat) farki (geliri|gideri)$/, '$1')
      // Before returns and commissions it is what was sold, unless "Satış" stands beside it.
      .replace(/^brut ((?:satis|ciro|gelir)\w*)$/, (gross, sold) => (headings.includes(sold) ? gross : sold))
  );
}

/** Whether a heading may be that of one kind of income or cost, and its column holds money. */
function isOfOneKind(text: string, column: number, list: HeadedRows, owner: ListOwner): boolean {
  const { headings, titles, below } = list;
  const isBaseOf = (base: string) => SIDES_BASE.test(base) && kindNamed(base) === kindNamed(text);
  return (
    text !== '' &&
    !OF_MONTH.test(text) &&
    !isWayToPay(text.replace(/ tutari$/, ''), headings) &&
    !HOLDS_MEASURES.test(text) &&
    (isReadAs(cellText(titles[column])) || !NO_KIND.test(withoutWhich(text, column, list))) &&
    !uncountedBy(text) &&
    !isGivenAway(text, headings) &&
    !(owner.hasClients && FOR_OUTLAYS.test(text)) &&
    // Of a price it may have come, and beside sales it may be what was bought: only its user knows.
    !(text === 'alinan' && headings.some((one) => PRICE.test(one))) &&
    // The book is kept in lira.
    (currencyOfHeading(cellText(titles[column])) ?? DEFAULT_CURRENCY) === DEFAULT_CURRENCY &&
    // "Satış tutarı" beside its base has the VAT in it.
    (SIDES_BASE.test(text) || !headings.some(isBaseOf)) &&
    !matchColumn(text, false) &&
    // Of what an asset cost only the year's share is an expense.
    (!owner.isOfAssets || text.includes('amortisman')) &&
    holdsMoney(below, column, headings)
  );
}

/** What a heading says of its kind, in the list of such an owner. */
function kindTold(text: string, column: number, owner: ListOwner): Pick<KindColumn, 'kind' | 'category'> {
  if (owner.hasOpenDues && DUES_OF_PLACE.test(text)) return { kind: null, category: 'diger' };
  if (column === owner.fee || isCommissionEarned(text)) return { kind: 'gelir', category: null };
  const isEarned =
    TURNOVER.test(text.replace(/ tutari$/, '')) ||
    isFlat(text) ||
    WORK_DONE.test(text) ||
    (owner.isHaulier && FREIGHT.test(text)) ||
    (owner.isLandlord && RENT_PAID.test(rentOf(text)));
  const named = owner.sells && FREIGHT.test(text) ? 'gider' : kindOfColumn(text);
  // A jeweller and a garage are paid for theirs.
  const mayBeReceived = text === 'iscilik' || MAY_BE_RECEIVED.test(text);
  return {
    kind: isEarned ? 'gelir' : named,
    category: mayBeReceived ? null : synonymLookup(CATEGORY_SYNONYMS, text),
  };
}

/** Beside each other and what is left of them they are money, and no invoices; a customer is given goods. */
const MOVES: readonly (readonly [string, string])[] = [
  ['gelen', 'giden'],
  ['alinan', 'verilen'],
];

function asMoved(text: string, headings: readonly string[]): string {
  const moves = MOVES.find((pair) => pair.every((one) => headings.includes(one)));
  const isOfCustomers = headings.some((one) => PAYS_FOR_IT.test(one));
  if (!moves?.includes(text) || isOfCustomers || !headings.some((one) => RESULT.test(one))) return text;
  return text === moves[0] ? 'gelir' : 'gider';
}

export const namedColumns = (list: HeadedRows, owner: ListOwner): KindColumn[] =>
  list.headings.flatMap((text, column) =>
    isOfOneKind(text, column, list, owner)
      ? [
          {
            column,
            heading: cellText(list.titles[column]),
            ...kindTold(asMoved(text, list.headings), column, owner),
          },
        ]
      : [],
  );
