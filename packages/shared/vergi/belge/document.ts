/*
 * Builds the report document of a saved tax calculation from its head row, the stored result and
 * the journal choices. Nothing is calculated again; figures and texts are taken from the result
 * and laid out as sections. The helpers that may have nothing to show return a list of sections,
 * empty in that case, so that the caller can spread them in place without testing first.
 */
import { isIsoDate } from '../../dates/iso-date.ts';
import { usedParameterText } from '../../parametre/used-parameter.ts';
import type { ReportDocument, ReportSection } from '../../rapor/document.ts';
import { formatDateTime, formatDateTR, formatMonth } from '../../text/dates.ts';
import type { VergiSonucDto } from '../hesap/transfer.ts';
import { VERGI_ARAC_ADLARI, VERGI_ARAC_RAPOR_KODLARI } from '../tools.ts';
import type { JournalSelections } from '../yevmiye/choices.ts';
import { journalReportSections } from '../yevmiye/report-sections.ts';
import { binekBolumleri } from './passenger-cars.ts';
import { kalemBolumu, tabloBolumu } from './sections.ts';

export const DOGRULANMALI_NOTU =
  'Hesapta henüz doğrulanmamış yasal değer kullanıldı; beyandan önce Parametreler’de doğrulayın.';

/**
 * The document's own title is the tool's name, so the title given here becomes the subtitle. An
 * empty note is left out of the scope just like null.
 */
interface SavedHead {
  title: string;
  periodLabel: string;
  createdAt: string;
  note: string | null;
}

/**
 * Section order is reading order: the result sentence first, then missing parameters and cautions,
 * and only after them the figures, the steps and the legal values behind them. Tables without rows
 * are dropped, while the list of items is put in even when it is empty.
 */
export function vergiHesapBelgesi(
  row: SavedHead,
  company: string | null,
  sonuc: VergiSonucDto,
  selections: JournalSelections,
): ReportDocument {
  const { arac, asOf, ozet, kalemler, tablolar, adimlar, uyarilar, eksikParametreler, binekOto } = sonuc;
  return {
    code: VERGI_ARAC_RAPOR_KODLARI[arac],
    title: VERGI_ARAC_ADLARI[arac],
    subtitle: row.title,
    fileLabel: donemMetni(row.periodLabel),
    scope: [
      { label: 'Şirket', value: company ?? 'Şirketten bağımsız' },
      { label: 'Dönem', value: donemMetni(row.periodLabel) },
      { label: 'Hesap tarihi', value: formatDateTR(asOf) },
      { label: 'Kaydedildiği zaman', value: formatDateTime(row.createdAt) },
      ...(row.note ? [{ label: 'Not', value: row.note }] : []),
    ],
    sections: [
      { type: 'paragraph', heading: 'Sonuç', text: ozet },
      ...warning(
        'kritik',
        'Eksik yasal parametreler',
        eksikParametreler.map(({ note }) => note),
      ),
      ...warning('uyari', 'Dikkat edilecekler', [
        ...uyarilar,
        ...(sonuc.dogrulanmali ? [DOGRULANMALI_NOTU] : []),
      ]),
      kalemBolumu('Kalemler', kalemler),
      ...tablolar.filter(({ rows }) => rows.length).map((table) => tabloBolumu(table)),
      ...(binekOto ? binekBolumleri(binekOto) : []),
      ...warning('bilgi', 'Hesap adımları', adimlar),
      ...parametreBolumu(sonuc),
      ...journalReportSections(sonuc.journal, selections),
    ],
    disclaimer: sonuc.sorumlulukNotu,
  };
}

/** A saved period is a year, a quarter, a month or a day. */
function donemMetni(label: string): string {
  // So "2024-03-15" is written as a day and "2024-03" as a month; a year such as "2024", or a
  // quarter, matches neither test and is shown as it was saved.
  if (isIsoDate(label)) return formatDateTR(label);
  return /^\d{4}-\d{2}$/.test(label) ? formatMonth(label) : label;
}

/**
 * Gives a list of one section or of none, because a warning without messages would leave a bare
 * title in the report.
 */
const warning = (
  level: 'bilgi' | 'uyari' | 'kritik',
  title: string,
  messages: readonly string[],
): ReportSection[] => (messages.length ? [{ type: 'warning', level, title, messages }] : []);

/**
 * A source outranks the status: a value that has one is shown as a starting value even when its
 * status is ONAYLI. Without a source, every status other than ONAYLI reads as still to be
 * verified.
 */
export function parametreDurumMetni({ status, source }: VergiSonucDto['parametreler'][number]): string {
  if (source) return 'Başlangıç değeri';
  return status === 'ONAYLI' ? 'Onaylı' : 'Doğrulanmalı';
}

function parametreBolumu({ parametreler }: VergiSonucDto): ReportSection[] {
  if (!parametreler.length) return [];
  return [
    {
      type: 'table',
      heading: 'Kullanılan yasal parametreler',
      columns: [
        { key: 'name', label: 'Parametre', weight: 3 },
        { key: 'value', label: 'Değer' },
        { key: 'validFrom', label: 'Yürürlük', type: 'tarih' },
        { key: 'basis', label: 'Dayanak', weight: 3 },
        { key: 'state', label: 'Durum' },
      ],
      rows: parametreler.map((use) => {
        // The whole entry is kept as well, since the value text and the state are each worked out
        // from it. The row's keys must match the column keys above.
        const { name, code, validFrom, basis } = use;
        return {
          name: name ?? code,
          value: usedParameterText(use),
          validFrom,
          basis,
          state: parametreDurumMetni(use),
        };
      }),
    },
  ];
}
