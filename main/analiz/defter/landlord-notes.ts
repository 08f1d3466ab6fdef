// What somebody who lets homes and shops of his own has among his costs, though it lowers his rents otherwise or not at all.
import { BOOK_ENTRY_KIND_DEFS } from '#shared/analiz/defter/entries.ts';
import { nameKey } from '#shared/analiz/defter/import/judged/unclear-entries.ts';
import { isLoansInterest, isOfBusinessPlace, isOwnHomesRent } from '#shared/analiz/defter/landlords-costs.ts';
import { companyIn } from '#shared/analiz/defter/self-employed.ts';
import { D, Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { formatMoney } from '#shared/text/display.ts';
import { type TaxedEntry as Entry, listed, WITHHELD_SHARE } from './untold-tax.ts';

const sumOf = (entries: readonly Entry[]) => entries.reduce((sum, { amount }) => sum.plus(amount), ZERO);
const namesOf = (entries: readonly Entry[]) =>
  `${listed(entries.map(({ description }) => `“${description}”`))} (${formatMoney(sumOf(entries))})`;
const placeOf = ({ description, counterparty }: Entry) => `${description} ${counterparty ?? ''}`;
export const isShop = (rent: Entry) => isOfBusinessPlace(placeOf(rent));

/** Whether homes are among what is let: only beside them the rent of one's own home counts. */
export const letsHomes = (rents: readonly Entry[]): boolean => rents.some((rent) => !isShop(rent));

/**
 * Whoever keeps real books withholds the tax of the shop that he hires, a company or not; who is taxed by the simple method
 * doesn't. A book that has one tenant's tax tells by its zeros that others withheld none.
 */
export function untoldOfShops(some: readonly Entry[], rents: readonly Entry[]): string[] {
  const paid = some.filter(
    (rent) => rent.amount.gt(0) && rent.withholding.isZero() && !companyIn(rent) && isShop(rent),
  );
  if (!paid.length || rents.some(({ withholding }) => withholding.gt(0))) return [];
  const net = sumOf(paid);
  const whole = toMoney(net.div(D(1).minus(WITHHELD_SHARE)));
  return [
    `İşyeri kirasından kesilen vergi yazmıyor: ${namesOf(paid)}. Gerçek usulde vergilendirilen kiracı, şirket olmasa da, işyeri kirasından %20 gelir vergisi keser (GVK md. 94). Kestiyse ve elinize geçen tutarı yazdıysanız kiranın brütü ${formatMoney(whole)}, kesilen vergi ${formatMoney(whole.minus(net))}: kayıtları iptal edip brüt tutar ve stopajla yeniden ekleyin. Kiracı basit usuldeyse vergi kesmez, bir şey yapmayın.`,
  ];
}

const TAX = /\bstopaj/;
const OF_WAGES = /\b(?:muhtasar|muhsgk|ucret|maas|personel|isci|kapici)/;

/** What lowers the rents though it mustn't: the tax that tenants withheld, and the interest of a home's loan. */
export function wronglySpent(rents: readonly Entry[], spent: readonly Entry[]): string[] {
  const costs = spent.filter(({ kind, vat }) => kind === 'gider' && vat.isZero());
  const hasOnlyHomes = !rents.some(isShop);
  const interest = costs.filter(({ description, date }) => isLoansInterest(description, date, hasOnlyHomes));
  // Who hires a place or employs somebody withholds their tax himself.
  const isPayer = costs.some(
    ({ expenseCategory, description }) =>
      expenseCategory === 'personel' ||
      (expenseCategory === 'kira' &&
        !isOwnHomesRent(description) &&
        !TAX.test(normalizeImportText(description))),
  );
  const withheld = isPayer
    ? []
    : costs.filter(({ description }) => {
        const text = normalizeImportText(description);
        return TAX.test(text) && !OF_WAGES.test(text);
      });
  return [
    ...(interest.length
      ? [
          `Konut kredisinin faizi kiradan düşüldü: ${namesOf(interest)}. Kiraya verilen konutun kredi faizi 2025 gelirinden başlayarak indirilmez, işyerininki indirilir (GVK md. 74): konutunsa kaydı Kayıtlar sekmesinde iptal edip “${BOOK_ENTRY_KIND_DEFS.kkeg.label}” türüyle yeniden ekleyin.`,
        ]
      : []),
    ...(withheld.length
      ? [
          `Kiracının kestiği vergi gider sayıldı: ${namesOf(withheld)}. Stopaj gider değildir, yıllık vergiden düşülür (GVK md. 121): kaydı Kayıtlar sekmesinde iptal edin, kiranın kaydını brüt tutar ve stopajla yeniden ekleyin.`,
        ]
      : []),
  ];
}

/** The rent of his own home, which lowers what his homes bring, but never below zero. */
export function ownHomeNote(rents: readonly Entry[], spent: readonly Entry[]): string[] {
  const own = spent.filter(({ kind, description }) => kind === 'gider' && isOwnHomesRent(description));
  if (!own.length || !letsHomes(rents)) return [];
  const others = spent.filter((entry) => entry.kind === 'gider' && !own.includes(entry));
  const left = Decimal.max(ZERO, sumOf(rents).minus(sumOf(others)));
  const limit =
    sumOf(own).gt(left) && !rents.some(isShop)
      ? ` Bu kayıtlara göre en çok ${formatMoney(left)} indirilir.`
      : '';
  return [
    `Oturduğunuz evin kirası gider sayıldı: ${namesOf(own)}. Yalnız kendi konutlarınızın kirasından, öbür giderler düşüldükten sonra kalanı aşmamak üzere indirilir; götürü giderle birlikte indirilmez (GVK md. 74).${limit}`,
  ];
}

/** Of a list's entries those whose name the book hasn't had yet. */
export function firstNamed(entries: readonly Entry[], inBook: readonly Entry[]): Entry[] {
  const known = new Set(inBook.map(({ description }) => nameKey(description)));
  return entries.filter(({ description }) => !known.has(nameKey(description)));
}
