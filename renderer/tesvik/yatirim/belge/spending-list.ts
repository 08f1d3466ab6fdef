// What a list of invoices holds of an investment's spendings.
import { columnsWith, type ImportSpec, type ParsedImportRow } from '#shared/belge/imports/import-spec.ts';
import { type TesvikBelgesi, tesvikSpendingAdd } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { normalizeImportText, readNumber } from '#shared/sheets/list-cells.ts';
import { statedCurrency } from '#shared/sheets/money-cell.ts';
import { isBeforeInvoice, isPaymentPaper, RETURN_TYPE } from '#shared/sheets/paper-names.ts';
import { isVatOf, ROUNDED_MINOR, VAT_RATES } from '#shared/sheets/vat-rates.ts';
import { isVoid } from '#shared/sheets/void-rows.ts';
import { isLand } from '#shared/tesvik/yatirim/belge/spendings.ts';
import type { SpendingKind, SpendingTag } from '#shared/tesvik/yatirim/records.ts';
import { normalizeForSearch, valueKey } from '#shared/text/folding.ts';
import { descriptionOf } from './known-spendings.ts';

type Typed = ParsedImportRow['typed'];
type Certificate = Pick<TesvikBelgesi, 'id' | 'companyId' | 'currency' | 'certificateNo'>;

/** They tell which rows are one invoice. */
const IDENTITY = ['tarih', 'tutar', 'aciklama', 'fatura'];

const imported = columnsWith(({ key, kind }) => ({
  required: key === 'tarih' || key === 'tutar',
  identity: IDENTITY.includes(key) || kind === 'currency',
}));

function kindOf(text: string | undefined): SpendingKind {
  const folded = normalizeForSearch(text);
  if (/makin|techizat/.test(folded)) return 'makine';
  return /bina|insaat/.test(folded) ? 'bina' : 'diger';
}

export const spendingOf = (
  { id: certificateId, companyId }: Pick<Certificate, 'id' | 'companyId'>,
  typed: Typed,
) => ({
  companyId,
  certificateId,
  spentOn: typed.tarih ?? '',
  amountMinor: Number(typed.tutar),
  kind: kindOf(typed.tur),
  description: descriptionOf(typed),
  tags: tagsOf(typed),
});

/** What VAT was paid on wasn't bought free of it. */
function tagsOf(typed: Typed): SpendingTag[] {
  if (isLand(typed.aciklama) || isLand(typed.tur)) return [];
  return vatIn(typed) > 0 ? ['vergi'] : ['vergi', 'kdv'];
}

const minorIn = (cell: string | undefined): number => decimalToMinor(readNumber(cell).value ?? ZERO);

/** Of a list that has no column for all of an invoice's VAT, but one for each rate. */
const vatKeyOf = (rate: number) => `kdv${rate}`;
const vatIn = (typed: Typed): number =>
  typed.kdv ? minorIn(typed.kdv) : VAT_RATES.reduce((sum, rate) => sum + minorIn(typed[vatKeyOf(rate)]), 0);

const hasRates = (typed: Typed): boolean => VAT_RATES.some((rate) => vatKeyOf(rate) in typed);

/** Whether an invoice's VAT at each of its rates is that of a base, to the kuruş to which it was rounded. */
function isTaxedBySeveral(typed: Typed, base: number): boolean {
  const parts = VAT_RATES.map((rate) => ({ rate, vat: minorIn(typed[vatKeyOf(rate)]) })).filter(
    ({ vat }) => vat > 0,
  );
  const sumOf = (minorOf: (vat: number) => number) =>
    parts.reduce((sum, { rate, vat }) => sum + (minorOf(vat) * 100) / rate, 0);
  return parts.length > 0 && Math.abs(sumOf((vat) => vat) - base) <= sumOf(() => ROUNDED_MINOR);
}

/**
 * What was spent is what the discount leaves, without VAT, which is no part of an investment. A list that names another sum
 * tells by its VAT or by what the invoice comes to.
 */
function spentOf(typed: Typed): Typed {
  const whole = Number(typed.tutar);
  // The column may as well say "İstisna" or "%20".
  const vat = vatIn(typed);
  const isBase = (base: number) => vat > 0 && (isVatOf(vat, base) || isTaxedBySeveral(typed, base));
  // Beside a column of bases for each rate the whole one stands nowhere.
  const invoiced = minorIn(typed.dahil) - vat;
  const isPart =
    whole < invoiced &&
    (vat > 0
      ? isTaxedBySeveral(typed, invoiced) || (!whole && isVatOf(vat, invoiced))
      : !whole && hasRates(typed));
  if (isPart) return { ...typed, tutar: String(invoiced) };
  const less = whole - Math.abs(minorIn(typed.iskonto));
  const isDiscounted =
    less < whole &&
    !isBase(whole) &&
    (isBase(less) || (less > 0 && Math.abs(minorIn(typed.dahil) - less - vat) <= ROUNDED_MINOR));
  if (isDiscounted) return { ...typed, tutar: String(less) };
  if (!isBase(whole) && isBase(whole - vat)) return { ...typed, tutar: String(whole - vat) };
  // "KDV’siz tutar" isn't the VAT but what it was paid on.
  return vat < whole && isVatOf(whole - vat, vat) ? { ...typed, tutar: String(vat) } : typed;
}

/** Why a row is no spending, by what it says of its paper. */
function noInvoice({ tip, durum, tutar }: Typed): string | undefined {
  if (isVoid(durum) || isVoid(tip)) return `Fatura geçerli değil: "${isVoid(durum) ? durum : tip}".`;
  if (Number(tutar) < 0 || RETURN_TYPE.test(normalizeImportText(tip)))
    return 'İade faturası harcama değildir; iade edilen harcamayı belgede düzeltin ya da arşive alın.';
  return isBeforeInvoice(tip) || isPaymentPaper(tip) ? `Belge türü "${tip}", fatura değil.` : undefined;
}

/** Days and years stand beside a certificate's number; its own digits are more. */
const numbersIn = (text: string | undefined): string[] =>
  (text?.match(/\d{5,}/g) ?? []).map((no) => no.replace(/^0+/, ''));

/** One list may hold the invoices of several certificates; `others` are the numbers of the company's other ones. */
function ofOther({ belge, fatura }: Typed, others: readonly string[], own: string): string | undefined {
  const named = [belge, fatura].map((text) => valueKey(text));
  const other = others.find((no) => named.includes(valueKey(no)));
  if (other)
    return `Fatura ${other} numaralı belgenin; bu dosyayı o belgeye de aktarın, yalnız onun satırları alınır.`;
  const stated = numbersIn(belge);
  const known = numbersIn(own);
  // One that isn't recorded yet.
  return stated.length && known.length && !stated.some((no) => known.includes(no))
    ? `Fatura ${belge} numaralı belgenin, bu belgenin numarası ${own}. İkisi aynı belgeyse numarayı belgede düzeltin.`
    : undefined;
}

export const spendingListOf = (certificate: Certificate, others: readonly string[] = []): ImportSpec => ({
  kind: 'tesvik-harcama',
  totalColumn: 'tutar',
  currency: certificate.currency,
  settle: spentOf,
  refusal: (typed) =>
    noInvoice(typed) ??
    ofOther(typed, others, certificate.certificateNo) ??
    ([statedCurrency(typed.doviz), typed.currency].every((one) => !one || one === certificate.currency)
      ? tesvikSpendingAdd.input.safeParse(spendingOf(certificate, typed)).error?.issues[0]?.message
      : `Harcama belgenin para biriminde (${certificate.currency}) yazılır.`),
  columns: [
    imported('tarih', 'Tarih', 'date', 'Harcama tarihi', 'Fatura tarihi', 'Belge tarihi', 'Düzenleme tarihi'),
    imported('kdv', 'KDV tutarı', 'text', 'KDV', 'KDV’si', 'Hesaplanan KDV', 'Toplam KDV', 'Vergi tutarı'),
    ...VAT_RATES.map((rate) => imported(vatKeyOf(rate), `KDV %${rate}`, 'text')),
    // What was invoiced goes before what the goods came to without their discount.
    imported(
      'tutar',
      'Tutar (KDV hariç)',
      'money',
      'KDV hariç tutar',
      'KDV hariç toplam',
      'KDV hariç',
      'Vergiler hariç tutar',
      'Vergiler hariç toplam tutar',
      'Vergiler hariç',
      'Matrah',
      'KDV matrahı',
      'Toplam matrah',
      'Net tutar',
      'Mal hizmet tutarı',
      'Mal / hizmet toplam tutarı',
      'Harcama tutarı',
      'Bedel',
      'Tutar',
    ),
    // Lists name the seller before what was bought, by which land is told.
    imported(
      'satici',
      'Satıcı',
      'text',
      'Satıcı unvanı',
      'Gönderen unvan',
      'Tedarikçi',
      'Firma',
      'Firma adı',
      'Cari unvan',
      'Cari adı',
    ),
    imported(
      'aciklama',
      'Açıklama',
      'text',
      'Harcama',
      'Mal / hizmet',
      'Makine adı',
      'Makine ve teçhizat',
      'Cinsi',
      'Stok adı',
      'Malzeme adı',
      'Ürün adı',
    ),
    imported('fatura', 'Fatura no', 'text', 'Fatura numarası', 'Belge no', 'Evrak no', 'Beyanname no'),
    // The list of deducted VAT has an invoice's series and number apart.
    imported(
      'fatura.2',
      'Fatura sıra no',
      'text',
      'Alış faturasının sıra no’su',
      "Alış faturasının sıra no'su",
    ),
    imported('tur', 'Tür', 'text', 'Harcama türü', 'Gider türü'),
    imported('tip', 'Fatura tipi', 'text', 'Fatura türü', 'Belge türü', 'Belge tipi'),
    imported('durum', 'Fatura durumu', 'text', 'Durum', 'Durumu', 'Belge durumu'),
    // Lists write "TL", which is no code.
    { ...imported('doviz', 'Para birimi', 'text', 'Döviz', 'Döviz cinsi'), currencyOf: 'tutar' },
    imported('currency', 'Para birimi kodu', 'currency'),
    imported('dahil', 'Vergiler dahil toplam', 'text', 'Genel toplam'),
    imported('iskonto', 'İskonto', 'text', 'İndirimler'),
    imported('belge', 'Teşvik belge no', 'text', 'Teşvik belgesi', 'Yatırım teşvik belgesi', 'YTB no'),
  ],
});
