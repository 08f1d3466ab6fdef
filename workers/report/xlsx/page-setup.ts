import type { Worksheet } from 'exceljs';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { resolveStyle } from '../layout/style.ts';
import { generationTime, SEPARATOR, singleLine } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';

const A4 = 9;
/** Excel takes at most 255 characters for a header or footer, its codes and both its sides included. */
const EDGE_TEXT_LENGTH = 170;
const HEADER_SIDE_LENGTH = 110;
const SUBJECT_LABELS = ['Şirket', 'Dönem'];

/** Small print for the edge of a page, where "&" begins a code; the blank keeps a leading digit out of the size. */
function edgeText(text: string, length = EDGE_TEXT_LENGTH): string {
  let escaped = '';
  for (const letter of singleLine(text)) {
    if (escaped.length >= length) return `&8 ${escaped}…`;
    escaped += letter === '&' ? '&&' : letter;
  }
  return `&8 ${escaped}`;
}

function footerText(rc: ReportRenderContext): string {
  const style = resolveStyle(rc.brand, rc.layout);
  return `&L${edgeText(style.footerText || style.headerName)}&R&8 ${generationTime(rc)}${SEPARATOR}Sayfa &P / &N`;
}

export function applyPageSetup(sheet: Worksheet, landscape: boolean, rc: ReportRenderContext): void {
  sheet.pageSetup = {
    ...sheet.pageSetup,
    paperSize: A4,
    orientation: landscape ? 'landscape' : 'portrait',
    fitToPage: true,
    fitToWidth: 1,
    fitToHeight: 0,
    margins: { left: 0.7, right: 0.7, top: 0.75, bottom: 0.9, header: 0.3, footer: 0.4 },
  };
  sheet.headerFooter.oddFooter = footerText(rc);
}

export const headerLeft = (text: string): string => `&L${edgeText(text, HEADER_SIDE_LENGTH)}`;

/** A printed sheet leaves its workbook behind, so each names the company and the period itself. */
export function nameSubject(sheet: Worksheet, { scope, subtitle, title }: ReportDocument): void {
  const named = SUBJECT_LABELS.flatMap((wanted) => scope.find(({ label }) => label === wanted)?.value ?? []);
  const subject = named.join(SEPARATOR) || subtitle || title;
  sheet.headerFooter.oddHeader = `${sheet.headerFooter.oddHeader ?? ''}&R${edgeText(subject, HEADER_SIDE_LENGTH)}`;
}

export function freezeFirstRow(sheet: Worksheet): void {
  sheet.views = [{ state: 'frozen', ySplit: 1 }];
}
