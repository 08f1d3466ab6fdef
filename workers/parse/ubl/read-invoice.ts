/*
 * Turns the text of an XML document into invoice records with amounts in minor units. Each invoice
 * has its header read first, because the currency and rate found there are needed to convert the
 * totals to lira. Tax subtotals are then sorted into VAT, withholding and other taxes, and the
 * assembled record goes through `review`, whose findings decide `dogrulanmali`. A missing required
 * field throws `UblHatasi` and so drops the whole document, while a missing optional one becomes
 * null.
 */
import type { UblFatura, UblSatir } from '#shared/beyanname/efatura/invoice.ts';
import { isLira, tlKarsiligi } from '#shared/beyanname/efatura/lira.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { decimalText } from '#shared/money/decimal.ts';
import {
  altToplamlar,
  decimalAt,
  minorOf,
  OLD_WITHHOLDING_CODE,
  type Subtotal,
  totalMinorOf,
  vatSubtotals,
} from './amounts.ts';
import { customerOf, taraf } from './parties.ts';
import { review } from './review.ts';
import {
  attributeOf,
  elementAt,
  elementsAt,
  parseXml,
  textAt,
  UblHatasi,
  type XmlElement,
} from './xml-model.ts';

/** Income and corporate tax that the buyer withholds: they lower what is payable. */
const WITHHELD_TAXES = ['0003', '0011'];

/**
 * Only null is refused; an amount of 0 passes.
 */
function required<Value>(value: Value | null, what: string): Value {
  if (value === null) throw new UblHatasi(`${what} bulunamadı; fatura okunmadı.`);
  return value;
}

function lineOf(line: XmlElement, index: number): UblSatir {
  const place = `${index + 1}. satır`;
  const amount = minorOf(decimalAt(line, 'LineExtensionAmount', `${place} tutarı`));
  const taxes = altToplamlar(line, 'TaxTotal', place);
  // A line without a VAT subtotal leaves `vat` undefined and its VAT fields null, not 0. `review`
  // relies on that difference: one null among the lines makes it skip the comparison of VAT
  // totals.
  const [vat] = vatSubtotals(taxes);
  const [withheld] = altToplamlar(line, 'WithholdingTaxTotal', `${place} tevkifatı`);
  return {
    no: Number.parseInt(textAt(line, 'ID') ?? '', 10) || index + 1,
    ad: textAt(line, 'Item', 'Name'),
    miktar: textAt(line, 'InvoicedQuantity'),
    birim: attributeOf(elementAt(line, 'InvoicedQuantity'), 'unitCode'),
    matrahMinor: required(amount, `${place}da tutar (LineExtensionAmount)`),
    kdvOrani: vat?.oran ?? null,
    kdvMinor: minorOf(vat?.tutar),
    istisnaKodu: vat?.istisnaKodu ?? null,
    tevkifatKodu: withheld?.tur ?? null,
    tevkifatOrani: withheld?.oran ?? null,
    tevkifatMinor: minorOf(withheld?.tutar),
    digerVergiMinor: totalMinorOf(taxes.filter((tax) => tax !== vat)),
  };
}

/** Lira invoices carry a rate too, into another currency: it is not theirs. */
function currencyOf(invoice: XmlElement): Pick<UblFatura, 'paraBirimi' | 'kur'> {
  const paraBirimi = required(
    textAt(invoice, 'DocumentCurrencyCode'),
    'Para birimi (DocumentCurrencyCode)',
  ).toUpperCase();
  if (isLira(paraBirimi)) return { paraBirimi: 'TRY', kur: '1' };
  const exchange = elementAt(invoice, 'PricingExchangeRate');
  const rate = decimalAt(exchange, 'CalculationRate', 'döviz kuru');
  const toLira = isLira(textAt(exchange, 'TargetCurrencyCode') ?? 'TRY');
  // The rate counts only if it leads to lira, or names no target, and is above zero. Otherwise
  // `kur` is null, which doesn't fail the invoice but makes `review` report KUR_YOK.
  return { paraBirimi, kur: toLira && rate?.gt(0) ? decimalText(rate) : null };
}

function headerOf(invoice: XmlElement) {
  // An XML date may carry a time zone: "2024-03-05+03:00" is cut to "2024-03-05" before it is
  // checked.
  const issued = textAt(invoice, 'IssueDate')?.slice(0, 10);
  const profil = textAt(invoice, 'ProfileID');
  const tip = textAt(invoice, 'InvoiceTypeCode');
  const supplier = taraf(elementAt(invoice, 'AccountingSupplierParty'));
  return {
    ettn: required(textAt(invoice, 'UUID'), 'ETTN (UUID)').toLowerCase(),
    faturaNo: required(textAt(invoice, 'ID'), 'Fatura numarası (ID)'),
    duzenlemeTarihi: required(isIsoDate(issued) ? issued : null, 'Geçerli bir fatura tarihi (IssueDate)'),
    profil,
    tip,
    iade: tip?.endsWith('IADE') ?? false,
    satici: { ...supplier, kimlikNo: required(supplier.kimlikNo, 'Satıcının vergi ya da kimlik numarası') },
    alici: customerOf(invoice, profil),
    ...currencyOf(invoice),
  };
}

/** VAT is reckoned on other taxes, too (KDVK md. 24/b), such as ÖTV; a document's total before taxes lacks them. */
function vatBaseOf(vat: readonly Subtotal[], beforeTaxes: number, otherTaxes: number): number {
  const taxed = vat.reduce((sum, { matrah }) => sum + (minorOf(matrah) ?? 0), 0);
  const included = taxed - beforeTaxes;
  // The VAT subtotals' base is taken only if the other taxes can explain the excess, give or take
  // a minor unit per subtotal. With 100000 before taxes, 20000 of other taxes and one subtotal, a
  // base of 120000 is taken; one of 150000 exceeds 120001, so 100000 stays. Subtotals without a
  // base sum to 0 and also leave 100000.
  return included > vat.length && included <= otherTaxes + vat.length ? taxed : beforeTaxes;
}

function ublFaturaOku(element: XmlElement): UblFatura {
  const header = headerOf(element);
  const totals = elementAt(element, 'LegalMonetaryTotal');
  const total = (name: string) => minorOf(decimalAt(totals, name, `belge toplamı (${name})`));
  // The tax total's own amount mixes all taxes and is net of withholding; only its subtotals tell the VAT.
  const taxes = altToplamlar(element, 'TaxTotal', 'belge');
  const vat = vatSubtotals(taxes);
  const declared = altToplamlar(element, 'WithholdingTaxTotal', 'belge tevkifatı');
  // The old tax code is consulted only when the document has no withholding element. `others`
  // leaves that code out in either case, so withholding is never counted again as another tax.
  const withheld = declared.length ? declared : taxes.filter(({ tur }) => tur === OLD_WITHHOLDING_CODE);
  const others = taxes.filter((tax) => !vat.includes(tax) && tax.tur !== OLD_WITHHOLDING_CODE);
  // With `true` it sums the taxes that the buyer withholds, with `false` the rest, where a tax
  // without a code belongs. No amounts at all give 0.
  const otherTaxes = (lowering: boolean) =>
    totalMinorOf(others.filter(({ tur }) => WITHHELD_TAXES.includes(tur ?? '') === lowering)) ?? 0;

  const matrahMinor = required(total('TaxExclusiveAmount'), 'Vergiler hariç toplam (TaxExclusiveAmount)');
  const odenecekMinor = required(total('PayableAmount'), 'Ödenecek tutar (PayableAmount)');
  const kdvMinor = totalMinorOf(vat);
  const inLira = (minor: number | null) => tlKarsiligi(minor, header.paraBirimi, header.kur);
  const invoice = {
    ...header,
    matrahMinor,
    kdvMinor,
    odenecekMinor,
    vergiDahilMinor: total('TaxInclusiveAmount'),
    tevkifatMinor: totalMinorOf(withheld),
    matrahTlMinor: inLira(matrahMinor),
    kdvTlMinor: inLira(kdvMinor),
    odenecekTlMinor: inLira(odenecekMinor),
    satirlar: elementsAt(element, 'InvoiceLine').map(lineOf),
    kdvKirilimi: vat.map(({ oran, matrah, tutar, istisnaKodu }) => ({
      oran,
      matrahMinor: minorOf(matrah) ?? (vat.length === 1 ? matrahMinor : null),
      kdvMinor: minorOf(tutar),
      istisnaKodu,
    })),
    tevkifat: withheld.map(({ tur, oran, tutar }) => ({ kod: tur, oran, tutarMinor: minorOf(tutar) })),
  };
  // The review must see the base before taxes: it compares that base with the sum of the lines and
  // adds the other taxes itself. With the raised base those taxes would count twice, which is why
  // `vatBase` replaces it only in the returned record.
  const bulgular = review(invoice, {
    linesBeforeDiscounts: total('LineExtensionAmount'),
    adjustment: (total('ChargeTotalAmount') ?? 0) - (total('AllowanceTotalAmount') ?? 0),
    otherTaxes: otherTaxes(false) - otherTaxes(true),
    rounding: total('PayableRoundingAmount') ?? 0,
  });
  const vatBase = vatBaseOf(vat, matrahMinor, otherTaxes(false));
  return {
    ...invoice,
    matrahMinor: vatBase,
    matrahTlMinor: inLira(vatBase),
    bulgular,
    dogrulanmali: bulgular.length > 0,
  };
}

/** The invoice that a document is, or those that its envelope holds. */
export function ublFaturalariOku(xml: string): UblFatura[] {
  const root = parseXml(xml);
  // Either the root itself is the invoice or the fixed envelope path is followed; an invoice at
  // another depth isn't found.
  const invoices =
    root.name === 'Invoice' ? [root] : elementsAt(root, 'Package', 'Elements', 'ElementList', 'Invoice');
  if (!invoices.length) throw new UblHatasi(`Bu belge bir fatura değil (${root.name.slice(0, 60)}).`);
  // A text that was cut out of the document would keep all of it in memory; a copy doesn't.
  return structuredClone(invoices.map(ublFaturaOku));
}
