// What the cash reports' own tables leave to be done.
import { APPROVAL_STATUS_LABELS } from '#shared/nakit/records/statuses.ts';
import {
  BUGUN_DIKKAT_REPORT_CODE,
  ODEME_TALEPLERI_REPORT_CODE,
  ODEME_YOGUNLUGU_REPORT_CODE,
  VADE_TAKVIMI_REPORT_CODE,
} from '#shared/nakit/report-codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { DocumentSummaryDefinition } from '../../rapor/assessment/document-summary.ts';
import { NAKIT_EK_HEADINGS } from './common.ts';

/**
 * Builds one pending entry over the `Talepler` table for a given status, so that several entries
 * can share the table and each count its own rows.
 */
const requestsIn = (status: keyof typeof APPROVAL_STATUS_LABELS, text: string) =>
  ({
    tablo: 'Talepler',
    // Compares the start of the cell with the status label, so a cell that has more text after the
    // label still counts. A label that began with another label would be counted under both.
    bekler: (row) => String(row.status).startsWith(APPROVAL_STATUS_LABELS[status]),
    oncelik: 'orta',
    // Receives the rows that wait, and only their number is used.
    metin: ({ length }) => `${length} ${text}`,
  }) satisfies NonNullable<DocumentSummaryDefinition['bekleyen']>[number];

/**
 * Each entry ties a report code to the tables whose rows are work still to do. `tablo` has to
 * equal the heading of the table in that report, and the row keys used below have to equal its
 * cell keys. An entry without `bekler` sets no condition on the rows.
 */
export const NAKIT_BELGE_OZETLERI: readonly DocumentSummaryDefinition[] = [
  {
    kod: BUGUN_DIKKAT_REPORT_CODE,
    konu: 'Bugünün işleri',
    rota: '/nakit/gunluk-finans',
    sabitParametreler: { sekme: 'bugun' },
    dayanak: ['Ödeme kayıtları, açık görevler ve alarmlar'],
    bekleyen: [
      {
        tablo: 'Geciken ödemeler',
        oncelik: 'yuksek',
        metin: ({ length }) => `${length} ödemenin vadesi geçti.`,
      },
      {
        tablo: 'Bugün vadesi gelenler',
        oncelik: 'yuksek',
        metin: ({ length }) => `${length} ödemenin vadesi bugün.`,
      },
      { tablo: 'Açık görevler', oncelik: 'orta', metin: ({ length }) => `${length} görev açık.` },
    ],
  },
  {
    kod: VADE_TAKVIMI_REPORT_CODE,
    konu: 'Vadeler',
    rota: '/nakit/vade-takvimi',
    dayanak: ['Taksit, ürün, çek, poliçe, yenileme ve teminat kayıtları'],
    bekleyen: [
      {
        tablo: 'Vade takvimi',
        oncelik: 'orta',
        // Splits off the first row to quote it and adds it back to the count: three rows leave two
        // in `further`, and 2 + 1 gives 3. The sentence needs at least one row, and calls the
        // first row the earliest, so it relies on the order of the table.
        metin: ([first, ...further]) =>
          `Seçilen aralıkta ${further.length + 1} vade var; ilki ${formatDate(String(first?.tarih))}: ${first?.aciklama}.`,
      },
    ],
  },
  {
    kod: ODEME_YOGUNLUGU_REPORT_CODE,
    konu: 'Ayın ödemeleri',
    rota: '/nakit/odeme-yogunlugu',
    dayanak: ['Taksit planları ve ürün vadeleri'],
    bekleyen: [
      {
        tablo: NAKIT_EK_HEADINGS.payments,
        oncelik: 'orta',
        // Counts the rows of the payments table, which the report leaves out for a month without
        // payments.
        metin: ({ length }) => `Seçilen ayda ${length} ödemenin vadesi var.`,
      },
    ],
  },
  {
    kod: ODEME_TALEPLERI_REPORT_CODE,
    konu: 'Ödeme talepleri',
    rota: '/nakit/odeme-onaylari',
    dayanak: ['Ödeme talebi kayıtları'],
    bekleyen: [
      requestsIn('hazirlandi', 'talep onay bekliyor.'),
      requestsIn('onaylandi', 'onaylanmış talep ödeme bekliyor.'),
    ],
  },
];
