// Which columns name a kind, or may be one by what stands beside them.
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { CATEGORY_SYNONYMS, kindNamed, synonymLookup } from '../headings/cells.ts';
import { sideOfVat } from '../headings/layout.ts';
import { PAID_BY, RESULT, TURNOVER } from './words.ts';

/** Only a list of assets tells it. */
export const DEPRECIATED = /\bbirikmis amortisman/;

/** Who pays for fuel and roads and lists no other turnover earns the freight; who sells something pays it. */
export const FREIGHT =
  /^(?:navlun|(?:sefer|tasima|nakliye|yuk|hafriyat)(?= (?:bedel|ucret)i$))(?: (?:bedeli|ucreti|tutari))?$/;

export const FOR_THE_ROAD = /^(?:mazot|motorin|yakit|akaryakit|hgs|ogs|otoyol)\b/;

/** "Satış matrahı" is what was sold. */
export const SIDES_BASE =
  /^((?:\w+ )?(?:satis|alis|alim|gelir|gider|masraf|hasilat)\w*)(?: (?:tutari|bedeli))? (?:matrahi?|kdv haric|kdvsiz)$/;

export const SIDES_RATE = /\b(?:satis|alis|alim)\b.*%|%.*\b(?:satis|alis|alim)\b/;

const OF_SIDE =
  /^(?:(?:mal|emtia|urun) )?(?:satis|alis|alim)(?:i|lar|lari)?(?: tutari)?(?: kdv (?:haric|dahil))?$/;

const AT_RATE = new RegExp(`(?:% ?(?:${VAT_RATES.join('|')})|\\b(?:${VAT_RATES.join('|')}) ?%)(?!\\d)`);

/** A client gives it for what his case will cost; a building collects it. */
export const FOR_OUTLAYS = /^(?:gider|harc)\w* avans/;

/** Whoever lists them beside a price was paid it. */
export const CUSTOMER = /^(?:musteri|guzergah|yukleme)(?: |$)/;

/** An insurance pays for a damage, "kiralama" doesn't say whether something is let or rented, nor "Kurs ücreti" who was taught. */
export const MAY_BE_RECEIVED =
  /^(?:(?:ozel )?ders|kurs|etut|seans|antrenman|uyelik|giris|masaj|servis)\w* ucret\w*$|\bkiralama(?:si)?(?: (?:hizmet|bedel|ucret|komisyon)\w*)?$|\b(?:sigorta|kasko|hasar)\w* (?:tazminat|odeme)\w*$|\b(?:promosyon|tesvik|destek|destegi|hibe|odul|iadesi)\w*$/;

/** What a bank or a platform keeps of the takings. */
const CHARGES = /^(pos|banka|kart|platform|komisyon|kargo|reklam) kesinti(?:si|leri)?$/;

/** Not what is withheld for the state or from a wage. */
export const CHARGED =
  /^(?!.*\b(?:vergi|stopaj|gv|gelir|kdv|damga|sgk|bag ?kur|prim|yasal|maas|personel|avans|icra|toplam|fire)\b)(\w+(?: \w+)?) kesinti(?:si|leri)?$/;

/** Documents come in and go out; "Müşteriden alınan" is money. */
const MOVED = /\w (?:alinan|verilen|gelen|giden)\b|^(?:alinan|verilen|gelen|giden) (?!fatura)/;

/** What an institution pays for patients is no premium. */
const FROM_INSTITUTION = /^(?:sgk|kurum|sigorta)(?: ?[dt]an)? (?:gelen|alinan|yatan)\b/;

export const kindOfColumn = (text: string): BookEntryKind | null => {
  if (FROM_INSTITUTION.test(text)) return 'gelir';
  const kind = kindNamed(text);
  // A gift that was made is no income, and who pays a plain fine depends on what stands beside it.
  if (/ verilen$|^ceza(?:si|lar|lari)?$/.test(text)) return null;
  if (CHARGES.test(text)) return 'gider';
  if (/\w ciro(?:su)?$/.test(text)) return 'emtia_satis';
  if (/\w alim$/.test(text)) return kindNamed(`${text}i`);
  return kind === 'gelir' || !MOVED.test(text) ? kind : kindNamed(text.replace(MOVED, ' '));
};

/**
 * "Satış %1" and "Satış %20" are what was sold where a list has no VAT, and no "Satış" of which they may be parts.
 */
export function withoutRates(headings: readonly string[]): readonly string[] {
  if (headings.some((text) => /\b(?:matrah|vergi|kdv(?! (?:haric|dahil)))/.test(text))) return headings;
  const whole = headings.filter((text) => !AT_RATE.test(text));
  const isWhole = (kind: BookEntryKind) =>
    whole.some((text) => kindNamed(text) === kind || (SALES_KINDS.includes(kind) && TURNOVER.test(text)));
  return headings.map((text) => {
    const side = text.replace(AT_RATE, ' ').replace(/ +/g, ' ').trim();
    const kind = side !== text && OF_SIDE.test(side) ? kindNamed(side) : null;
    return kind && !isWhole(kind) ? side : text;
  });
}

/** Whoever is paid rents and no more owes the dues behind them. */
export const isLoneTotal = (total: string, headings: readonly string[]): boolean => {
  const sideOf = (text: string) => {
    if (sideOfVat(text)) return null;
    const kind = kindNamed(text) ?? (synonymLookup(CATEGORY_SYNONYMS, text) ? 'gider' : null);
    return (PAID_BY.test(text) && !RESULT.test(text)) || (kind !== null && SALES_KINDS.includes(kind))
      ? 'received'
      : kind && 'spent';
  };
  return headings.every((text) => text === total || sideOf(text) !== sideOf(total));
};
