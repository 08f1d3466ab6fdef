// The sheet on which a calculation is printed.

import { toMinor } from '../../../money/minor.ts';
import type {
  ReportColumnType,
  ReportDocument,
  ReportItem,
  ReportSection,
  ReportValue,
  WarningSection,
} from '../../../rapor/document.ts';
import { formatDateTR } from '../../../text/dates.ts';
import type { JournalSelections } from '../../../vergi/yevmiye/choices.ts';
import { journalReportSections } from '../../../vergi/yevmiye/report-sections.ts';
import { HESAP_KIND_LABELS, type HesapKind } from '../kinds.ts';
import type { HesapTable } from '../result.ts';
import {
  COLUMN_DECIMALS,
  FIGURE_DECIMALS,
  type FigureFormat,
  type HesapFigure,
  type HesapRow,
  type HesapSonuc,
  PARAMETER_STATUS_TEXTS,
  parameterValueText,
  UNVERIFIED_NOTE,
} from '../result.ts';

/**
 * Identifies this kind of sheet, whichever calculator filled it.
 */
export const HESAP_REPORT_CODE = 'karar-hesap-sayfasi';

/**
 * Everything the sheet needs besides the journal choices. A null `title` leaves out the subtitle,
 * a null `companyName` prints as 'Şirketten bağımsız', and `saved` changes nothing but the wording
 * of the 'Kayıt' line.
 */
export interface HesapSubject {
  kind: HesapKind;
  title: string | null;
  companyName: string | null;
  saved: boolean;
  result: HesapSonuc;
}

/**
 * `number` and `ratio` share 'sayi', so on paper they can differ only in the decimals that
 * FIGURE_DECIMALS gives them. `satisfies` makes a new FigureFormat fail to compile until it is
 * mapped here.
 */
const VALUE_TYPES = {
  money: 'para',
  percent: 'yuzde',
  number: 'sayi',
  integer: 'tamsayi',
  ratio: 'sayi',
  days: 'gun',
} as const satisfies Record<FigureFormat, ReportColumnType>;

/**
 * Only 'para' values go through `toMinor`; the others are passed on as they are. A missing value
 * skips the conversion and ends up as null.
 */
const reportValue = (type: ReportColumnType, value: HesapRow[string] | undefined): ReportValue =>
  type === 'para' && value ? toMinor(value) : (value ?? null);

/**
 * `currency` and `note` are spread in only when they have content, so an item without them lacks
 * the keys altogether.
 */
function figureItem({ label, figure: { value, status, note }, format, currency }: HesapFigure): ReportItem {
  const type = VALUE_TYPES[format];
  return {
    label,
    type,
    decimals: FIGURE_DECIMALS[format],
    ...(currency && { currency }),
    value: { value: reportValue(type, value), status, ...(note && { note }) },
  };
}

function tableSection({ title, columns, rows, totals, note, currency }: HesapTable): ReportSection {
  // Serves both the rows and the totals. Cells without a declared column are dropped, and a column
  // that the row lacks stays absent instead of turning into null, so a totals row may fill just
  // the columns that have a sum.
  const cellsOf = (row: HesapRow) =>
    Object.fromEntries(
      columns.filter(({ key }) => key in row).map(({ key, type }) => [key, reportValue(type, row[key])]),
    );
  // Without totals, the label 'Toplam' is left out too. The table's note is printed as its source.
  return {
    type: 'table',
    heading: title,
    columns: columns.map((entry) => ({
      ...entry,
      decimals: COLUMN_DECIMALS[entry.type],
      ...(currency && { currency }),
    })),
    rows: rows.map(cellsOf),
    ...(totals && { totals: cellsOf(totals), totalsLabel: 'Toplam' }),
    ...(note && { source: note }),
  };
}

/**
 * A parameter without a value keeps its null and is not formatted. The code goes along because the
 * wording of a value can depend on which parameter it is.
 */
const parameterSection = ({ parameters }: HesapSonuc): ReportSection => ({
  type: 'table',
  heading: 'Kullanılan yasal parametreler',
  columns: [
    { key: 'name', label: 'Parametre', weight: 2 },
    { key: 'value', label: 'Değer' },
    { key: 'validFrom', label: 'Yürürlük', type: 'tarih' },
    { key: 'status', label: 'Durum' },
    { key: 'basis', label: 'Dayanak', weight: 2 },
  ],
  rows: parameters.map(({ code, name, value, validFrom, status, basis }) => ({
    name,
    value: value && parameterValueText({ code }, value),
    validFrom,
    status: PARAMETER_STATUS_TEXTS[status],
    basis,
  })),
});

/**
 * Returns a list of one or none, so that the caller can spread it and no heading stands over an
 * empty section.
 */
const listed = (
  level: WarningSection['level'],
  title: string,
  messages: readonly string[],
): ReportSection[] => (messages.length ? [{ type: 'warning', level, title, messages }] : []);

/**
 * Does the same for label and value pairs.
 */
const paired = (heading: string, items: readonly ReportItem[]): ReportSection[] =>
  items.length ? [{ type: 'keyValue', heading, items }] : [];

/**
 * The order of `sections` is the printed order. A result without warnings still gets 'Uyarılar'
 * when it is `unverified`, because UNVERIFIED_NOTE is appended before `listed` tests the length.
 */
export const hesapBelgesi = (
  { kind, title, companyName, saved, result }: HesapSubject,
  selections: JournalSelections,
): ReportDocument => ({
  code: HESAP_REPORT_CODE,
  title: `${HESAP_KIND_LABELS[kind]} hesap sayfası`,
  ...(title && { subtitle: title }),
  scope: [
    { label: 'Şirket', value: companyName ?? 'Şirketten bağımsız' },
    { label: 'Hesap tarihi', value: formatDateTR(result.asOf) },
    { label: 'Kayıt', value: saved ? 'Kayıtlı hesap' : 'Kaydedilmemiş hesap' },
    { label: 'Motor sürümü', value: result.engineVersion },
  ],
  sections: [
    ...listed('kritik', 'Hesap yapılamadı', result.errors),
    ...listed('uyari', 'Uyarılar', [...result.warnings, ...(result.unverified ? [UNVERIFIED_NOTE] : [])]),
    ...paired('Girdiler', result.inputs),
    ...paired('Sonuçlar', result.figures.map(figureItem)),
    ...listed('bilgi', 'Nasıl hesaplandı?', result.steps),
    ...result.tables.map(tableSection),
    ...listed('bilgi', 'Notlar', result.notes),
    ...(result.parameters.length ? [parameterSection(result)] : []),
    ...journalReportSections(result.journal, selections),
  ],
  disclaimer: result.disclaimer,
});
