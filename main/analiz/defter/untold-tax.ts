// The income tax that is kept back from fees and rents: by companies, associations and whoever runs a business (GVK md. 94).
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { type BookDocumentType, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { nameKey } from '#shared/analiz/defter/import/judged/unclear-entries.ts';
import {
  companyIn,
  isSelfEmployed,
  namesFee,
  namesFifth,
  paysWithheldTax,
} from '#shared/analiz/defter/self-employed.ts';
import { D, type Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { formatMoney } from '#shared/text/display.ts';
import { partyKey, sharesWord } from '#shared/text/party-key.ts';

export const WITHHELD_SHARE = D('0.2');
const NAMED = 3;

export type TaxedEntry = Pick<
  BookEngineEntry,
  'kind' | 'date' | 'description' | 'counterparty' | 'amount' | 'vat' | 'withholding'
> & {
  expenseCategory: string | null;
  source?: BookEngineEntry['source'];
  documentType?: BookDocumentType;
};

export const listed = (names: readonly string[]): string => {
  const own = [...new Set(names)];
  return own.slice(0, NAMED).join(', ') + (own.length > NAMED ? ' …' : '');
};

const sumOf = (entries: readonly TaxedEntry[]): Decimal =>
  entries.reduce((sum, { amount }) => sum.plus(amount), ZERO);

/** Private customers’ money comes by way of a bank, and neither a thing that is sold nor what is paid back is a fee. */
const NO_FEE =
  /\b(?:pos|kart\w*|\w*bank(?:a|asi)?|elektronik para|noter\w*|sat(?:is|il)\w*|iade\w*|masraf\w*|tazminat\w*|hasar\w*|faiz\w*)\b/;
const MEDICINE = /^(?:\w+ )?ilac(?:lar)?i?(?: (?:bedel|tutar)\w*)?$/;
/** From what the state and its towns let nothing is kept back. */
const PUBLIC = /\b(?:belediye|hazine|milli emlak|mudurlug|universite|il ozel idare|organize sanayi|osb)/;
/** Nor from what only banks and other firms let: "POS cihaz kirası", "Sunucu kirası", "Kiralık kasa". */
const FIRMS_DEVICE =
  /^(?!.*\b(?:depo|dukkan|ofis|buro|is ?yer|magaza|atolye|bina|daire)).*\b(?:pos|cihaz\w*|terminal\w*|yazar ?kasa\w*|okc|modem\w*|sebil\w*|sunucu\w*|server|vps|hosting|yazilim\w*|kiralik kasa|kasa kira\w*)\b/;
const UNTAXED = /\bstopaj(?:siz| yok)/;
const OF_WAGES = /\b(?:ucret|maas|personel|isci)/;

const GROSS = /\bbrut\b|\bstopaj\w* dahil\b|\bstopajli\b/;

const paidKey = ({ kind, description, counterparty, amount, withholding }: TaxedEntry): string =>
  [kind, nameKey(description), partyKey(counterparty), amount, withholding].join(' ');

const textOf = ({ counterparty, description }: TaxedEntry) =>
  normalizeImportText(`${description} ${counterparty ?? ''}`);

/** Received from companies that keep tax back, without a word of it: a fee's VAT proves that it is the whole. */
const withoutTax = (received: readonly TaxedEntry[]) =>
  received.filter((entry) => entry.amount.gt(0) && entry.withholding.isZero() && companyIn(entry));

const payersOf = (entries: readonly TaxedEntry[]) => listed(entries.map((entry) => companyIn(entry) ?? ''));

/** A list that has what a company withheld from its fees tells by the same column that nothing was from other things. */
function goodsReader(entries: readonly TaxedEntry[]): (entry: TaxedEntry) => boolean {
  const withheld = Map.groupBy(
    entries.filter(({ kind, withholding }) => kind === 'gelir' && withholding.gt(0)),
    (entry) => partyKey(companyIn(entry)),
  );
  return (entry) => {
    const fees = withheld.get(partyKey(companyIn(entry))) ?? [];
    return (
      MEDICINE.test(normalizeImportText(entry.description)) ||
      (entry.source !== 'elle' &&
        fees.length > 0 &&
        !fees.some(({ description }) => sharesWord(nameKey(entry.description), nameKey(description))))
    );
  };
}

/** Of some entries, beside all that the book has. */
export function untoldOfFees(entries: readonly TaxedEntry[], inBook: readonly TaxedEntry[]): string[] {
  const isOfGoods = goodsReader(inBook);
  // Who writes down what arrived has no VAT beside any fee.
  const isVatTold = inBook.some(({ kind, vat }) => kind === 'gelir' && vat.gt(0));
  const fees = withoutTax(entries).filter(
    (entry) =>
      entry.kind === 'gelir' &&
      (entry.vat.gt(0) || !isVatTold) &&
      !NO_FEE.test(textOf(entry)) &&
      !isOfGoods(entry),
  );
  if (!fees.length) return [];
  const whole = sumOf(fees);
  if (!isVatTold) {
    // What arrives has the fee's VAT in it, which is as much as the tax that was kept back.
    const untaxed = toMoney(whole.div(D(1).minus(WITHHELD_SHARE)));
    return [
      `Şirketlerin ücretinizden kestiği vergi yazmıyor: ${payersOf(fees)} (${formatMoney(whole)}). Şirketler serbest meslek ücretinden %20 gelir vergisi keser (GVK md. 94) ve bu vergi sizinkinden düşülür. Elinize geçen tutarı yazdıysanız, içinde %20 KDV de olduğundan ücretin brütü ${formatMoney(whole)}, kesilen vergi ${formatMoney(toMoney(whole.times(WITHHELD_SHARE)))}; yalnız KDV’siz ücrette brüt ${formatMoney(untaxed)}. Kayıtları iptal edip makbuzdaki brüt tutar, KDV ve stopajla yeniden ekleyin.`,
    ];
  }
  return [
    `Şirketlerin ücretinizden kestiği vergi yazmıyor: ${payersOf(fees)} (${formatMoney(whole)}). Şirketler serbest meslek ücretinden gelir vergisi keser (GVK md. 94); %20’si ${formatMoney(toMoney(whole.times(WITHHELD_SHARE)))} eder ve verginizden düşülür. Makbuzlardaki stopajı vergi hesabında yazın ya da kayıtları iptal edip stopajıyla yeniden ekleyin.`,
  ];
}

/** Without that tax a rent is mostly what came to the bank. */
export function untoldOfRents(rents: readonly TaxedEntry[]): string[] {
  const paid = withoutTax(rents);
  if (!paid.length) return [];
  const net = sumOf(paid);
  const whole = toMoney(net.div(D(1).minus(WITHHELD_SHARE)));
  return [
    `Kiracı şirketin kestiği vergi yazmıyor: ${payersOf(paid)} (${formatMoney(net)}). Şirketler ödedikleri kiradan %20 gelir vergisi keser (GVK md. 94). Elinize geçen tutarı yazdıysanız kiranın brütü ${formatMoney(whole)}, kesilen vergi ${formatMoney(whole.minus(net))}: vergiyi bunlarla hesaplayın, kayıtları iptal edip brüt tutar ve stopajla yeniden ekleyin.`,
  ];
}

/**
 * Who has to keep back tax from the rents and fees that he pays: associations and foundations are among them, the simple method
 * and a building aren't (GVK md. 94).
 */
export const keepsBackTax = (type: CompanyType, bookType: BookType): boolean =>
  bookType !== 'basit_usul' && type !== 'APARTMAN';

const isRentPaid = (entry: TaxedEntry): boolean =>
  entry.expenseCategory === 'kira' &&
  entry.vat.isZero() &&
  ![PUBLIC, FIRMS_DEVICE, UNTAXED].some((told) => told.test(textOf(entry)));

/** A farmer’s goods are bought with a receipt that the buyer writes, with the tax that he keeps back. */
const isFarmersReceipt = ({ kind, documentType, description }: TaxedEntry): boolean =>
  kind === 'emtia_alis' &&
  (documentType === 'mustahsil_makbuzu' || /\bmustahsil makbuz/.test(normalizeImportText(description)));

/**
 * What a list takes for granted of the rents and fees that were paid to persons: firms and whoever lets in a business charge
 * VAT on a rent.
 */
export function assumedOfPaid(
  entries: readonly TaxedEntry[],
  inBook: readonly TaxedEntry[],
  isReturnsDuty: (entry: TaxedEntry) => boolean = () => false,
): string[] {
  const costs = entries.filter((entry) => entry.kind === 'gider' || isFarmersReceipt(entry));
  // Its payment may have been typed; that of a rent's tax says nothing of a fee's.
  const taxes = [...costs, ...inBook].filter(
    (entry) =>
      entry.kind === 'gider' &&
      paysWithheldTax(entry, entry.amount.toNumber()) &&
      !isReturnsDuty(entry) &&
      !OF_WAGES.test(textOf(entry)),
  );
  const [ofRents, ofAny] = [true, false].map((isOfRent) =>
    taxes.filter((entry) => /\bkira/.test(textOf(entry)) === isOfRent),
  ) as [TaxedEntry[], TaxedEntry[]];
  // What was kept back of wages alone is mostly less than that of a rent.
  const isPaidFor = ({ description }: TaxedEntry) =>
    [...costs, ...inBook].some(
      (one) =>
        // A rent that was raised is still told by the tax of the former one.
        nameKey(one.description) === nameKey(description) &&
        ofAny.some((tax) => tax.amount.gte(toMoney(one.amount.times(WITHHELD_SHARE)))),
    );
  // Who has read it once isn't told again until the sum changes.
  const told = new Set(inBook.filter(({ source }) => source !== 'elle').map(paidKey));
  const paid = costs.filter(
    (entry) => entry.withholding.isZero() && !companyIn(entry) && !told.has(paidKey(entry)),
  );
  const ofFarmers = ofAny.length ? [] : paid.filter(isFarmersReceipt);
  const isGross = (entry: TaxedEntry) =>
    GROSS.test(textOf(entry)) || namesFifth(entry.description, entry.amount.toNumber());
  const rents = ofRents.length ? [] : paid.filter((entry) => isRentPaid(entry) && !isPaidFor(entry));
  // A fee bears VAT. Where no cost has any, what was paid is the fee as well: its VAT is as much as the tax that was kept back.
  const isWithoutVat = [...costs, ...inBook].every(
    ({ kind, vat }) => SALES_KINDS.includes(kind) || vat.isZero(),
  );
  const fees = paid.filter(
    (entry) => (isWithoutVat || entry.vat.gt(0)) && namesFee(entry) && !isPaidFor(entry),
  );
  const notes = [
    grossNote('brüt kirada', rents.filter(isGross)),
    netNote(rents.filter((entry) => !isGross(entry))),
    grossNote('serbest meslek ücretinde', fees),
    ofFarmers.length && `${lacksTax('müstahsil makbuzunda', ofFarmers)} kesilen vergi makbuzda yazar`,
  ].filter(Boolean);
  if (!notes.length) return [];
  // A list without VAT has a firm's rent like that of a person.
  const mayBeOfFirm = rents.length > 0 && costs.every(({ vat }) => vat.isZero());
  const unless = [
    ...(mayBeOfFirm ? [' Kiraya veren şirketse vergi kesilmez.'] : []),
    ...(fees.every(isSelfEmployed) ? [] : [' Ücreti alan şirketse vergi kesilmez.']),
  ].join('');
  return [
    `Ödenen ${notes.join('; ')} (GVK md. 94).${unless} Özette görünmesi için kaydı iptal edip stopajıyla yeniden ekleyin.`,
  ];
}

/** The same of a part of the book, each time that it is looked at. */
export const untoldOfPaid = (
  entries: readonly TaxedEntry[],
  inBook: readonly TaxedEntry[],
  isReturnsDuty?: (entry: TaxedEntry) => boolean,
): string[] =>
  assumedOfPaid(
    entries,
    inBook.map((entry) => ({ ...entry, source: 'elle' })),
    isReturnsDuty,
  );

const lacksTax = (what: string, paid: readonly TaxedEntry[]): string =>
  `${what} stopaj ayrı yazmıyor (${listed(paid.map(({ description }) => description))}, ${formatMoney(sumOf(paid))}):`;

const grossNote = (what: string, paid: readonly TaxedEntry[]): string =>
  paid.length
    ? `${lacksTax(what, paid)} kesilecek vergi ${formatMoney(toMoney(sumOf(paid).times(WITHHELD_SHARE)))}`
    : '';

function netNote(paid: readonly TaxedEntry[]): string {
  if (!paid.length) return '';
  const net = sumOf(paid);
  const whole = toMoney(net.div(D(1).minus(WITHHELD_SHARE)));
  return `${lacksTax('kirada', paid)} tutar brüt sayıldı, ev sahibine geçen tutarsa brütü ${formatMoney(whole)}, stopajı ${formatMoney(whole.minus(net))}`;
}
