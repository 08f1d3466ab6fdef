// The form takes no minus: what went back to a seller stands among the sales, what a customer brought back among the purchases.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { SALES_KINDS, SPENDING_KINDS } from '#shared/analiz/defter/entries.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';

const RETURN = /\biade(?:si|ler\w*)?(?: (?:fatura|bedel)\w*)?$/;
const SIDES = [
  {
    kinds: SALES_KINDS,
    others: SPENDING_KINDS,
    named: /\b(?:musteri|satis)/,
    namedOther: /\b(?:toptanci|tedarikci|alis|alim)/,
    note: (names: string) =>
      `İade satışlara eklendi: ${names}. Müşteriden geri gelen mal satışı azaltır: kaydı iptal edip emtia alışı olarak ekleyin.`,
  },
  {
    kinds: SPENDING_KINDS,
    others: SALES_KINDS,
    named: /\b(?:toptanci|tedarikci|alis|alim)/,
    namedOther: /\b(?:musteri|satis)/,
    note: (names: string) =>
      `İade alışlara eklendi: ${names}. Satıcıya geri verilen mal alışı azaltır: kaydı iptal edip emtia satışı olarak ekleyin.`,
  },
];
/** Who sells the goods that he buys may get them back under the same name; so may who doesn't tell his business. */
const TRADE = /^(?:4[5-7]|$)/;
/** "Satış iadesi", but not the "Satış komisyonu iadesi" that a marketplace pays. */
const NAMED_ITSELF = /\b(?:musteri|satis|toptanci|tedarikci|alis|alim)\w* iade/;

const textOf = ({ description }: BookEngineEntry): string => normalizeImportText(description);

/** Names the typed returns that raise what they should lower: by whose they are, or by the goods that only their side has. */
export function returnsNote(
  entries: readonly BookEngineEntry[],
  naceCode: string | null,
  isOfPart: (day: string) => boolean,
  named: (entries: readonly BookEngineEntry[]) => string,
): string[] {
  const returns = entries.filter(
    (entry) => entry.source === 'elle' && isOfPart(entry.date) && RETURN.test(textOf(entry)),
  );
  if (!returns.length) return [];
  const goodsOf = (kinds: readonly string[]) =>
    new Set(
      entries.flatMap((entry) =>
        kinds.includes(entry.kind) && !returns.includes(entry) ? textOf(entry).split(' ') : [],
      ),
    );
  return SIDES.flatMap(({ kinds, others, named: own, namedOther, note }) => {
    const [goods, otherGoods] = [goodsOf(kinds), goodsOf(others)];
    const added = returns.filter((entry) => {
      const text = textOf(entry);
      const [first = ''] = text.split(' ');
      const isOfGoods = entry.kind.startsWith('emtia');
      const isNamed = own.test(text) && (isOfGoods || NAMED_ITSELF.test(text));
      const isOfOwnGoods =
        isOfGoods && !TRADE.test(naceCode ?? '') && goods.has(first) && !otherGoods.has(first);
      return kinds.includes(entry.kind) && !namedOther.test(text) && (isNamed || isOfOwnGoods);
    });
    return added.length ? note(named(added)) : [];
  });
}
