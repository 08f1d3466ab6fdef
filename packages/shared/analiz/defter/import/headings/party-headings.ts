// What the headings of a list call those of whom a business buys, to whom it sells and who pays it.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, SPENDING_KINDS } from '../../entries.ts';
import type { BookImportMapping } from './columns.ts';

/** Folded headings that name nobody else, whatever stands beside them. */
export const PARTIES = [
  'unvan',
  'unvani',
  'alici unvan',
  'satici unvan',
  'musteri unvan',
  'firma unvan',
  'cari unvan',
  'ad soyad',
  'adi soyadi',
  'alici satici',
  'karsi taraf',
  'karsi taraf adi',
  'karsi taraf unvani',
  'karsi hesap adi',
  'karsi hesap unvani',
  'gonderen alici',
  'alici gonderen',
  'cari',
  'musteri',
  'satici',
  'tedarikci',
  'komisyoncu',
  'hal komisyoncusu',
  'kabzimal',
  'nereden',
  'nereden alindi',
  'kimden',
  'kime',
  'kime odendi',
  'malik',
  'sakin',
  'kat maliki',
  'uye',
  'bagisci',
  'kiraci',
  'hasta',
  'hasta adi',
  'muvekkil',
  'muvekkil adi',
  'musteri adi',
  'muvekkil firma',
  'danisan',
  'ogrenci',
  'mukellef',
  'firma',
  'uretici',
  'ciftci',
  'kimden alindigi',
  'kimden kime',
  'daire kisi',
  'daire firma',
  'kisi firma',
  'odeyen',
  'client',
];

const NAME = '(?:adi|ismi|firma|unvani?|adi unvani?|adi soyadi|ad soyad)';
/** "Tedarikçi Adı", "Firma Ünvanı" */
export const NAME_OF_PARTY = new RegExp(
  `^(?:tedarikci|toptanci|satici|gonderici|firma|sirket|cari|alici|musteri|kiraci|danisan|ogrenci|kursiyer|sporcu|mukellef|hasta|muvekkil|uye|isveren)(?: firma)? ${NAME}$`,
);

/** Of whom a business buys. */
export const SELLER = new RegExp(`^(?:toptanci|tedarikci|satici|uretici)(?: firma)?(?: ${NAME})?$`);
/** Of whom it buys, or to whom it sells. */
export const FIRM = new RegExp(`^(?:firma|sirket|cari(?: hesap)?|unvani?|kisi firma)(?: ${NAME})?$`);

/** They name somebody where no other column does. */
const PERHAPS = new RegExp(
  `^(?:isim(?:ler)?|personel|calisan|eleman|isci|toptanci|sirket|kurum|kurulus|cari hesap|veli|(?:hayvan|hasta|arac|evcil hayvan|pet) sahibi|bayi|esnaf|taseron)(?: ${NAME})?$`,
);
/** Where one buys: of what was sold it is the own shop. */
export const SHOP = new RegExp(
  `^(?:magaza|market|(?:uye )?is ?yeri|isletme|restoran|istasyon|(?:harcama|alisveris|satin alinan|alinan|alindigi) yer(?:i)?)(?: ${NAME})?$`,
);

/** Where all rows have one name, it is that of the business itself. */
const PERHAPS_OWN = /^(?:sirket|isletme)\b/;

/** Whom a row names in a column that names somebody where no other does. */
export function partyBeside(
  rows: readonly Row[],
  headerRow: number,
  { counterparty, description, ...mapping }: BookImportMapping,
): (row: Row, kind: BookEntryKind) => string {
  const used = new Set(Object.values(mapping));
  const below = rows.slice(headerRow + 1);
  const namesIn = (column: number) => new Set(below.flatMap((row) => cellText(row[column]) || []));
  const isNaming = (column: number, heading: string) => {
    const names = [...namesIn(column)];
    return (
      (names.length > 1 || below.length < 2 || !PERHAPS_OWN.test(heading)) &&
      names.every((name) => !readNumber(name).value && !readDate(name))
    );
  };
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const columnOf = (named: RegExp) =>
    counterparty === undefined
      ? headings.findIndex(
          (heading, column) => !used.has(column) && named.test(heading) && isNaming(column, heading),
        )
      : -1;
  const [anybody, shop] = [columnOf(PERHAPS), columnOf(SHOP)];
  // What tells a card's purchases says nothing more of whom they were from.
  const isText = shop === description;
  return (row, kind) =>
    cellText(row[anybody]) || (SPENDING_KINDS.includes(kind) && !isText ? cellText(row[shop]) : '');
}
