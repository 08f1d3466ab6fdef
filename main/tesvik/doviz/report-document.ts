/*
 * Turns the computed state of one support file into a report document. Each section builder picks
 * its part of the state and returns plain cells, with no reading from the database and no amounts
 * worked out here. Tables tie rows to columns by key, so a key renamed in one place must be
 * renamed in the other. buildDovizDocument fixes the order of the sections and drops the tables
 * that came out empty. Unknown figures stay marked as missing and are not turned into zero, as the
 * second footnote promises the reader.
 */
import type { DdIslem, DdLimit, DosyaDurumu } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_ISLEM_DURUMU_ADLARI, DD_ISLEM_TURU_ADLARI } from '#shared/parametre/doviz/islem-turleri.ts';
import type { ReportCell, ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { DD_BELGE_DURUMU_ADLARI } from '#shared/tesvik/doviz/belgeler.ts';
import {
  DD_LIMIT_KAYIT_TURU_ADLARI,
  DD_LIMIT_KAYNAGI_ADLARI,
  DD_LIMIT_TURU_ADLARI,
} from '#shared/tesvik/doviz/limit.ts';
import { DD_ODEME_TURU_ADLARI } from '#shared/tesvik/doviz/odemeler.ts';
import { POZISYON_UYGUNLUK_ADLARI } from '#shared/tesvik/doviz/pozisyon.ts';
import { DOVIZ_DONUSUM_REPORT_CODE } from '#shared/tesvik/doviz/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { kaynakEtiketi } from './inputs.ts';
import { stepsOf } from './next-steps.ts';

export const DOVIZ_RAPOR_BASLIGI = 'TCMB Döviz Dönüşüm Desteği';

/**
 * For figures that may be unknown; figureCell receives the whole figure, not just its value. Plain
 * stored amounts go through amount instead.
 */
const lira = (figure: FigureDto): ReportCell => figureCell(figure, 'TRY');

const LIMIT_STATES = { yeterli: 'Sığıyor', asiyor: 'Aşıyor', bilinmiyor: 'Bilinmiyor' } as const;
const PARAMETER_STATES = {
  yururlukte: 'Yürürlükte',
  dogrulanmali: 'Doğrulanmalı',
  yok: 'Defterde yok',
} as const;

/**
 * Type, period and basis are folded into one label, and the basis is mentioned just when the limit
 * comes from the legislation. The confirmation date is formatted here because its column also has
 * to hold the words for no confirmation, so that column has no date type.
 */
export const limitSatiri = ({ limitType, period, limitBasis, ...limit }: DdLimit) => ({
  tur: `${DD_LIMIT_TURU_ADLARI[limitType]} (${formatDate(period.start)} – ${formatDate(period.end)}${limitBasis === 'mevzuat' ? '; talimattaki azami tutar' : ''})`,
  teyit: lira(limit.confirmedLimit),
  teyitTarihi: limit.confirmationDate ? formatDate(limit.confirmationDate) : 'Teyit yok',
  yerel: lira(limit.localUsage),
  harici: lira(limit.externalUsage),
  kalan: lira(limit.remaining),
});

/**
 * One sale as a row whose keys match the columns of salesSection. The figures come from
 * sale.calculation, which may be frozen or current; the last cell tells the reader which.
 */
export function islemSatiri(sale: DdIslem) {
  const { request, rate, limitState } = sale.calculation;
  return {
    tarih: sale.saleDate,
    tur: DD_ISLEM_TURU_ADLARI[sale.kind],
    durum: DD_ISLEM_DURUMU_ADLARI[sale.state],
    tutar: { value: sale.amountMinor, currency: sale.currency },
    kur: sale.rate
      ? `${sale.rate.replace('.', ',')} (${sale.rateUnit} ${sale.currency})`
      : ({ value: null, status: 'eksik' } as const),
    satis: lira(request.saleTl),
    brut: lira(request.grossSupport),
    komisyon: lira(request.commission),
    kesinti: lira(request.verifiedDeductions),
    net: lira(request.netSupport),
    oran: figureCell(rate),
    limit: LIMIT_STATES[limitState],
    hesap: sale.calculationFrozen ? 'Dondurulmuş' : 'Güncel',
  };
}

/**
 * Null means not entered and becomes a missing cell, while a real 0 is kept as an amount of zero.
 * A truthiness test here would mix the two up.
 */
const amount = (minor: number | null): ReportCell =>
  minor === null ? { value: null, status: 'eksik' } : { value: minor, currency: 'TRY' };

/**
 * Follows the path of the ratio: the total of the items, the entered figures B and C, the
 * denominator worked out from the file, then the ratio and its ceiling. Operating profit and
 * labour cost are shown for information, and their labels say that they do not enter the ratio.
 */
const positionSection = ({ file, position, stateLabel }: DosyaDurumu): ReportSection => ({
  type: 'keyValue',
  heading: 'Ek-C pozisyonu',
  items: [
    { label: 'Dosyanın durumu', value: stateLabel },
    { label: 'Pozisyonun uygunluğu', value: POZISYON_UYGUNLUK_ADLARI[position.eligibility] },
    { label: 'Ek-C kalemlerinin TL toplamı', type: 'para', value: lira(position.total) },
    { label: 'Net satış hasılatı (B)', type: 'para', value: amount(file.netSalesMinor) },
    { label: `${file.denominatorLabel} (C)`, type: 'para', value: amount(file.denominatorMinor) },
    { label: 'Payda', type: 'para', value: lira(position.denominator) },
    { label: 'Ek-C oranı', type: 'yuzde', decimals: 2, value: figureCell(position.ratio) },
    { label: 'En yüksek oran', type: 'yuzde', decimals: 2, value: figureCell(position.threshold) },
    { label: 'Faaliyet kârı (orana girmez)', type: 'para', value: amount(file.operatingProfitMinor) },
    { label: 'SGK işgücü maliyeti (orana girmez)', type: 'para', value: amount(file.laborCostMinor) },
  ],
});

/**
 * A rate of "41.25" with unit 1 in USD reads "41,25 (1 USD)". Without a rate or a TL equivalent
 * the cell passes the empty value on, since && stops at it and nothing is formatted.
 */
const itemsSection = ({ position }: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Ek-C kalemleri',
  columns: [
    { key: 'tur', label: 'Ek-C satırı', weight: 1.3 },
    { key: 'aciklama', label: 'Açıklama', weight: 2 },
    { key: 'tutar', label: 'Tutar', type: 'para' },
    { key: 'kur', label: 'Kur' },
    { key: 'tarih', label: 'Kur tarihi', type: 'tarih' },
    { key: 'tl', label: 'TL karşılığı', type: 'para' },
    { key: 'kaynak', label: 'Kaynak', weight: 1.5 },
  ],
  rows: position.items.map((item) => ({
    tur: item.kindLabel,
    aciklama: item.description,
    tutar: { value: item.amountMinor, currency: item.currency },
    kur: item.rate && `${item.rate.replace('.', ',')} (${item.rateUnit} ${item.currency})`,
    tarih: item.valuationDate,
    tl: item.tlEquivalent && lira(item.tlEquivalent),
    kaynak: kaynakEtiketi(item.source, item.sourceNote),
  })),
});

/**
 * Thirteen columns, hence landscape. The rows come from islemSatiri, so a new column here needs
 * its key there too.
 */
const salesSection = ({ transactions }: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Döviz satışları',
  landscape: true,
  columns: [
    { key: 'tarih', label: 'Tarih', type: 'tarih' },
    { key: 'tur', label: 'Tür' },
    { key: 'durum', label: 'Durum' },
    { key: 'tutar', label: 'Tutar', type: 'para' },
    { key: 'kur', label: 'Kur' },
    { key: 'satis', label: 'TL karşılığı', type: 'para' },
    { key: 'oran', label: 'Destek oranı', type: 'yuzde', decimals: 2 },
    { key: 'brut', label: 'Brüt destek', type: 'para' },
    { key: 'komisyon', label: 'Komisyon', type: 'para' },
    { key: 'kesinti', label: 'Kesinti', type: 'para' },
    { key: 'net', label: 'Net destek', type: 'para' },
    { key: 'limit', label: 'Limit' },
    { key: 'hesap', label: 'Hesap' },
  ],
  rows: transactions.map(islemSatiri),
});

/**
 * One row for each limit and period in the state. The remaining amount is labelled as an estimate,
 * as it rests on the confirmed limit and on the usage known to the program.
 */
const limitsSection = ({ limits }: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Limitler',
  columns: [
    { key: 'tur', label: 'Limit ve dönemi', weight: 2.5 },
    { key: 'teyit', label: 'Teyitli limit', type: 'para' },
    { key: 'teyitTarihi', label: 'Teyit tarihi' },
    { key: 'yerel', label: 'Program kayıtları', type: 'para' },
    { key: 'harici', label: 'Harici kullanım', type: 'para' },
    { key: 'kalan', label: 'Tahmini kalan', type: 'para' },
  ],
  rows: limits.map(limitSatiri),
});

/**
 * The source column names the bank when the entry has one, and otherwise falls back to the general
 * name of the source.
 */
const entriesSection = ({ limitEntries }: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Limit kayıtları',
  columns: [
    { key: 'tarih', label: 'Tarih', type: 'tarih' },
    { key: 'limit', label: 'Limit' },
    { key: 'tur', label: 'Kayıt' },
    { key: 'tutar', label: 'Tutar', type: 'para' },
    { key: 'kaynak', label: 'Kaynak' },
    { key: 'referans', label: 'Referans' },
  ],
  rows: limitEntries.map((entry) => ({
    tarih: entry.entryDate,
    limit: DD_LIMIT_TURU_ADLARI[entry.limitType],
    tur: DD_LIMIT_KAYIT_TURU_ADLARI[entry.entryKind],
    tutar: entry.amountMinor,
    kaynak: entry.bankName ?? DD_LIMIT_KAYNAGI_ADLARI[entry.source],
    referans: entry.reference,
  })),
});

/**
 * Names a sale by date and kind. Documents, payments and warnings use the same label, so a reader
 * can trace them back to the sales table.
 */
const saleLabel = ({ saleDate, kind }: DdIslem) => `${formatDate(saleDate)} ${DD_ISLEM_TURU_ADLARI[kind]}`;

/**
 * The documents of the sales are flattened into one table, in the order of the sales. A sale
 * without documents adds no row, and if no sale has one the table is empty and hasRows removes it.
 */
const documentsSection = ({ transactions }: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Belgeler',
  columns: [
    { key: 'satis', label: 'Satış', weight: 1.5 },
    { key: 'belge', label: 'Belge', weight: 1.5 },
    { key: 'durum', label: 'Durum' },
    { key: 'sonGun', label: 'Son gün', type: 'tarih' },
    { key: 'referans', label: 'Referans', weight: 1.5 },
  ],
  rows: transactions.flatMap((sale) =>
    sale.documents.map(({ name, state, dueDate, reference }) => ({
      satis: saleLabel(sale),
      belge: name,
      durum: DD_BELGE_DURUMU_ADLARI[state],
      sonGun: dueDate,
      referans: reference,
    })),
  ),
});

/**
 * Flattened in the same way as the documents: one row for each payment, with the label of its sale
 * repeated.
 */
const paymentsSection = ({ transactions }: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Destek ödemeleri',
  columns: [
    { key: 'satis', label: 'Satış', weight: 1.5 },
    { key: 'tarih', label: 'Tarih', type: 'tarih' },
    { key: 'tur', label: 'Kayıt' },
    { key: 'tutar', label: 'Tutar', type: 'para' },
    { key: 'lehtar', label: 'Lehtar' },
    { key: 'referans', label: 'Referans' },
  ],
  rows: transactions.flatMap((sale) =>
    sale.payments.map((payment) => ({
      satis: saleLabel(sale),
      tarih: payment.paymentDate,
      tur: DD_ODEME_TURU_ADLARI[payment.kind],
      tutar: payment.amountMinor,
      lehtar: payment.beneficiary,
      referans: payment.reference,
    })),
  ),
});

/**
 * A needed parameter is listed even without a value, so that the gap shows as a missing cell. One
 * that is not needed appears just when it has a value; needed false with value null is left out.
 */
const parametersSection = ({ parameterStatus }: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Parametreler',
  columns: [
    { key: 'ad', label: 'Parametre', weight: 3 },
    { key: 'deger', label: 'Değer' },
    { key: 'baslangic', label: 'Yürürlük', type: 'tarih' },
    { key: 'durum', label: 'Durum' },
    { key: 'dayanak', label: 'Dayanak', weight: 2 },
  ],
  rows: parameterStatus
    .filter(({ needed, value }) => needed || value !== null)
    .map(({ ad, value, birim, validFrom, durum, basis }) => ({
      ad,
      deger: value === null ? { value: null, status: 'eksik' } : `${value.replace('.', ',')} (${birim})`,
      baslangic: validFrom,
      durum: PARAMETER_STATES[durum],
      dayanak: basis,
    })),
});

/**
 * The steps come from stepsOf, which the executive summary uses too, so both give the same advice.
 * Just the two fields that have columns are passed on.
 */
const stepsSection = (state: DosyaDurumu): ReportSection => ({
  type: 'table',
  heading: 'Sonraki adımlar',
  columns: [
    { key: 'adim', label: 'Adım', weight: 4 },
    { key: 'sorumlu', label: 'Sorumlu' },
  ],
  rows: stepsOf(state).map(({ adim, sorumlu }) => ({ adim, sorumlu })),
});

/**
 * Returns a list of one section or none, so the caller can spread it without a test. The reasons
 * about the position come first, then those of each sale under its label.
 */
const warningsOf = ({ position, transactions }: DosyaDurumu): ReportSection[] => {
  // An absent outdated value becomes an empty list, which flat() removes. Two violations and
  // nothing outdated give [a, b, []], and so two messages.
  const messages = [
    ...position.reasons,
    ...transactions.flatMap((sale) =>
      [...sale.calculation.conditionViolations, sale.outdated ?? []]
        .flat()
        .map((text) => `${saleLabel(sale)}: ${text}`),
    ),
  ];
  return messages.length
    ? [{ type: 'warning', level: 'uyari', title: 'Giderilmesi gerekenler', messages }]
    : [];
};

/**
 * Sections that are not tables stay whatever they hold; a table needs at least one row.
 */
const hasRows = (section: ReportSection) => section.type !== 'table' || section.rows.length > 0;

/**
 * The position and the warnings come first, so that what blocks the application is read before the
 * details. The file label serves both as subtitle and in the scope.
 */
export function buildDovizDocument(state: DosyaDurumu, companyName: string): ReportDocument {
  const { file } = state;
  return {
    code: DOVIZ_DONUSUM_REPORT_CODE,
    title: DOVIZ_RAPOR_BASLIGI,
    subtitle: file.label,
    scope: [
      { label: 'Şirket', value: companyName },
      { label: 'Hazırlık dosyası', value: file.label },
      { label: 'Ek-C düzenleme tarihi', value: formatDate(file.formDate) },
    ],
    sections: [
      positionSection(state),
      ...warningsOf(state),
      itemsSection(state),
      limitsSection(state),
      entriesSection(state),
      salesSection(state),
      documentsSection(state),
      paymentsSection(state),
      parametersSection(state),
      stepsSection(state),
    ].filter(hasRows),
    footnotes: [
      'Bu rapor başvuru hazırlığı ve ön değerlendirmedir; destek hakkı ve tutarı aracı bankanın ve TCMB’nin değerlendirmesiyle kesinleşir.',
      'Eksik görünen tutarlar sıfır değildir; parametresi, kuru veya belgesi tamamlanınca hesaplanır.',
    ],
  };
}
