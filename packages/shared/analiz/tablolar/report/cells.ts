import type { FormalRowDto } from '../../../contracts/analiz/analiz-resmi.ts';
import type { ReportCellRecord } from '../../../rapor/document.ts';
import { figureCell, notCalculableCell } from '../../../rapor/figure-cell.ts';
import type { FigureDto } from '../../../wire/figure-dto.ts';
import { DERIVED_RESULT_NOTES } from '../balance/build.ts';
import { SYNTHETIC_NOTE } from '../formal/reasons.ts';

type Style = Pick<ReportCellRecord, 'bold' | 'parens'>;

/** Stays white, where a cell without a value prints a dash. */
export const BLANK = '';

/** On paper all that is said of a derived result becomes one footnote. */
export const withCommonNote = (figure: FigureDto): FigureDto =>
  DERIVED_RESULT_NOTES.includes(figure.note ?? '') ? { ...figure, note: SYNTHETIC_NOTE } : figure;

export function moneyCell(figure: FigureDto | null, { bold, parens }: Style = {}): ReportCellRecord {
  if (!figure) return { value: null, bold };
  if (figure.notCalculable) return notCalculableCell(figure.note);
  if (figure.value === null || figure.status === 'eksik')
    return { value: null, status: 'eksik', note: figure.note ?? 'Bilgi bekleniyor.' };
  return { ...figureCell(withCommonNote(figure), 'TRY'), bold, parens };
}

const isBold = ({ kind, header }: FormalRowDto) =>
  header || kind === 'bolum' || kind === 'aratoplam' || kind === 'toplam';

/** "A. Hazır Değerler", but "102 Bankalar". */
function numbered({ code, kind, label }: FormalRowDto): string {
  if (!code) return label;
  return kind === 'hesap' ? `${code} ${label}` : `${code}. ${label}`;
}

export const labelCell = (row: FormalRowDto): ReportCellRecord => ({
  value: numbered(row),
  indent: row.depth,
  bold: isBold(row),
});

/** The published forms print what an item takes off in parentheses. */
export const amountCell = (row: FormalRowDto, figure: FigureDto | null): ReportCellRecord =>
  row.header ? { value: BLANK } : moneyCell(figure, { bold: isBold(row), parens: row.deduction });
