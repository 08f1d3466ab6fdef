// What every format says in the same words.
import { REPORT_SIGNATURE_ROLE_LABELS, REPORT_SIGNATURE_ROLES } from '#shared/rapor/appearance.ts';
import type { ReportDocument, TableSection, WarningSection } from '#shared/rapor/document.ts';
import { kunyeEntries } from '#shared/rapor/print/kunye.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { REPORT_DISCLAIMER } from '#shared/text/disclaimers.ts';
import type { ReportRenderContext } from '../render-context.ts';

export const SEPARATOR = '  ·  ';
export const EMPTY_TABLE_TEXT = 'Bu tabloda gösterilecek kayıt yok.';
export const FOOTNOTES_HEADING = 'Dipnotlar';
export const SIGNATURE_HEADING = 'Onay ve imza';
export const SIGNATURE_LINE = '_'.repeat(20);
export const SIGNATURE_DATE = 'Tarih: ____ / ____ / ________';

type WarningLevel = WarningSection['level'];

export const WARNING_LABELS: Readonly<Record<WarningLevel, string>> = {
  bilgi: 'Bilgi',
  uyari: 'Uyarı',
  kritik: 'Kritik',
};

/** Shapes that tell the levels apart without colour, and that no system draws as a picture. */
export const WARNING_SYMBOLS: Readonly<Record<WarningLevel, string>> = {
  bilgi: '●',
  uyari: '▲',
  kritik: '■',
};

export const warningTitle = ({ level, title }: WarningSection): string =>
  title ? `${WARNING_LABELS[level]}: ${title}` : WARNING_LABELS[level];

export const sourceLine = (source: string): string => `Kaynak: ${source}`;
export const continuationLine = (part: number, parts: number): string =>
  `Tablonun diğer sütunları (${part} / ${parts})`;
export const totalsLabelOf = ({ totalsLabel }: TableSection): string => totalsLabel ?? 'Toplam';
export const disclaimerOf = ({ disclaimer }: ReportDocument): string => disclaimer ?? REPORT_DISCLAIMER;
export const programName = ({ appVersion }: ReportRenderContext): string => `Zevra ${appVersion}`;
export const generationTime = ({ generatedAt }: ReportRenderContext): string =>
  `Üretim: ${formatDateTime(generatedAt)}`;

/** How the report came about; a letter's reader isn't told. */
export const metaLine = ({ isLetter }: ReportDocument, rc: ReportRenderContext): string | undefined =>
  isLetter
    ? undefined
    : [
        generationTime(rc),
        `Hazırlayan: ${rc.generatedBy}`,
        programName(rc),
        `Motor: ${rc.engineVersion}`,
      ].join(SEPARATOR);

export type TitleEntries = ReportDocument['scope'];

/** The scope and the identity line below the title, as far as the document has them. */
export const titleLines = (document: ReportDocument): TitleEntries[] =>
  [document.scope, kunyeEntries(document)].filter((entries) => entries.length);

export interface SignatureColumn {
  role: string;
  /** None where the name is to be written by hand. */
  name: string | null;
}

export const signatureColumns = ({ signature }: ReportRenderContext): SignatureColumn[] | null =>
  signature.show
    ? REPORT_SIGNATURE_ROLES.map((role) => ({
        role: REPORT_SIGNATURE_ROLE_LABELS[role],
        name: signature[role].trim() || null,
      }))
    : null;

/** A text's lines without what no page can show: one control character from an imported file spoils an Office file. */
export const printableLines = (text: string): string[] =>
  text.split(/\r\n|[\r\n]/).map((line) => line.replace(/[\p{Cc}\p{Cs}\uFFFE\uFFFF]/gu, ' '));

export const singleLine = (text: string): string => printableLines(text).join(' ');
