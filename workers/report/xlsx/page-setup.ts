import type { Worksheet } from 'exceljs';
import { resolveStyle } from '../layout/style.ts';
import { generationTime, SEPARATOR, singleLine } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';

const A4 = 9;
/** Excel takes at most 255 characters for a header or footer, its codes included. */
const EDGE_TEXT_LENGTH = 170;

/** Small print for the edge of a page, where "&" begins a code; the blank keeps a leading digit out of the size. */
export function edgeText(text: string): string {
  let escaped = '';
  for (const letter of singleLine(text)) {
    if (escaped.length >= EDGE_TEXT_LENGTH) return `&8 ${escaped}…`;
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

export function freezeFirstRow(sheet: Worksheet): void {
  sheet.views = [{ state: 'frozen', ySplit: 1 }];
}
