// Taxes that somebody withheld and of which a list tells less than the book needs.

import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../../../../text/dates.ts';
import { sameParty } from '../../../../../text/party-key.ts';
import { namesFifth, paysWithheldTax } from '../../../self-employed.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { cellIn } from '../../list/amounts.ts';
import { OF_FIRM } from '../../vat/vat-of-rates.ts';
import { TAX_OF_REST } from '../../withheld/tax-of-rest.ts';
import { isLessToPay, isToldBySum, WITHHELD_VAT } from '../../withheld/withheld-vat.ts';
import {
  ask,
  assumption,
  count,
  doubtOf,
  minorOfAll,
  namesOfSome,
  type Remark,
  rowOfFirst,
  sumOfAll,
  warningOf,
} from '../remark.ts';

const isWithholdingInvoice = (cell: Cell): boolean =>
  typeof cell === 'string' && /^tevkifat(li)?( satis| iade)?( faturasi)?$/.test(normalizeImportText(cell));

/** What is left of a rent once its tax was withheld; "Net Yapı dükkân kirası" is paid to a firm. */
const NET_RENT = new RegExp(
  `^(?!.*\\bbrut).*(?:\\bkira(?:si|lari|lar)?\\b.* net(?= (?:tutar|ode|\\d|${FOLDED_MONTH_NAMES.join('|')})|$)|\\bnet (?:(?:odenen|aylik|dukkan|ofis|buro|isyeri|magaza|depo) )*kira(?:si|lari|lar)?\\b)`,
);

/** A firm that lets with VAT has nothing withheld; elsewhere the tax may have a row of its own. */
function netRents({ list, entries, money }: CountedList): Remark[] {
  const isTaxTold =
    list.bookType === 'basit_usul' ||
    entries.some((entry) => paysWithheldTax(entry, entry.amountMinor / 100));
  return warningOf(
    entries.filter(
      (entry) =>
        !isTaxTold &&
        !entry.withholdingMinor &&
        !entry.vatMinor &&
        NET_RENT.test(money.textOf(entry)) &&
        !namesFifth(entry.description, entry.amountMinor / 100),
    ),
    (some) =>
      `${count(some)} kira net yazılmış (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Stopaj kesildiyse Kayıtlar sekmesinde tutarı brüt yapıp stopajı ekleyin (GVK md. 94).`,
  );
}

/** A fifth that wasn't paid may be owed as well. */
function taxOfRest({ list, entries }: CountedList): Remark[] {
  const { headings, headerRow, mapping, given } = list;
  const taxed = entries.filter(({ withholdingMinor }) => withholdingMinor);
  if (!taxed.length || cellIn(headings, mapping, 'withholding') !== TAX_OF_REST) return [];
  const heading = cellIn(headings, mapping, 'amount');
  return /\bbrut\b/.test(normalizeImportText(heading)) ||
    taxed.every(({ counterparty }) => OF_FIRM.test(normalizeImportText(counterparty)))
    ? assumption('Tutarların ödenmeyen beşte biri, ödeyenin kestiği stopaj sayıldı.')
    : ask(
        [{ heading: cellText(cellIn(given?.[headerRow] ?? [], mapping, 'amount')) || cellText(heading) }],
        'Tutarların ödenmeyen beşte biri (toplam {toplam}: {sütunlar}), ödeyenin kestiği stopaj sayıldı.',
        'Henüz ödenmeyen borçsa listeye borcu gösteren “Kalan” sütununu ekleyip dosyayı yeniden seçin.',
        minorOfAll(taxed.map(({ withholdingMinor }) => ({ amountMinor: withholdingMinor }))),
      );
}

/** An invoice may have VAT withheld from some of its lines only. */
function untoldVat({ list, entries }: CountedList): Remark[] {
  const { rows, headings, mapping } = list;
  const isTold = mapping.vatWithheld !== undefined && headings[mapping.vatWithheld] !== WITHHELD_VAT;
  const less = entries.filter(
    ({ rowNo, vatMinor, vatWithheldMinor, withholdingMinor, asListed }) =>
      !isTold &&
      // A discount that its VAT proves is none of it.
      asListed?.openMinor !== 0 &&
      vatMinor &&
      !vatWithheldMinor &&
      !withholdingMinor &&
      isLessToPay(rows[rowNo - 1] ?? [], headings, mapping),
  );
  return doubtOf(
    less,
    (some) =>
      `${count(some)} faturada (${rowOfFirst(some)}) ödenecek tutar, tutar ile KDV’nin toplamından az: ${namesOfSome(some)}. Alıcı KDV’nin bir kısmını tevkif ettiyse listeye tevkif edilen tutarı gösteren “Tevkifat” sütununu ekleyip dosyayı yeniden seçin; yoksa KDV’nin hepsi sayılır.`,
  );
}

/** Deposits and discounts are round sums. */
const ROUND_MINOR = 50_00;

/** A customer's deposit of 1.000 is half of the VAT of 10.000, too: who has had VAT withheld before proves that it is none. */
function vatToldBySum({ list, entries }: CountedList): Remark[] {
  const { headings, mapping, invoices = [] } = list;
  const shareOf = ({ vatMinor, vatWithheldMinor }: Pick<ImportedEntry, 'vatMinor' | 'vatWithheldMinor'>) =>
    Math.round((10 * vatWithheldMinor) / (vatMinor || 1));
  const isUsual = (entry: ImportedEntry) =>
    invoices.some(
      (one) => shareOf(one) === shareOf(entry) && sameParty(one.counterparty, entry.counterparty),
    );
  const unproven = entries.filter(
    (entry) =>
      isToldBySum(headings, mapping) &&
      entry.vatWithheldMinor &&
      entry.vatWithheldMinor % ROUND_MINOR === 0 &&
      !isUsual(entry),
  );
  const sum = sumOfAll(unproven.map(({ vatWithheldMinor }) => ({ amountMinor: vatWithheldMinor })));
  return doubtOf(
    unproven,
    (some) =>
      `${count(some)} faturada (${rowOfFirst(some)}) ödenecek tutarın eksiği, tevkif edilen KDV sayıldı (toplam ${sum}): ${namesOfSome(some)}. Kapora, iskonto ya da mahsupsa o KDV’yi satıcı beyan eder: öyleyse listeye tevkif edilen tutarı gösteren “Tevkifat” sütununu ekleyip bu satırlarda 0 yazın ve dosyayı yeniden seçin.`,
  );
}

export const withheldTaxRemarks = (counted: CountedList): Remark[] => [
  ...untoldVat(counted),
  ...vatToldBySum(counted),
  ...warningOf(
    counted.entries.filter(
      ({ rowNo, vatMinor, vatWithheldMinor }) =>
        vatMinor && !vatWithheldMinor && counted.list.rows[rowNo - 1]?.some(isWithholdingInvoice),
    ),
    (some) =>
      `${count(some)} faturanın türü tevkifat, ama tevkif edilen KDV dosyada okunamadı; 0 alınır. Tutarı ya da oranı gösteren sütunlu listeyi yükleyin.`,
  ),
  ...taxOfRest(counted),
  ...netRents(counted),
];
