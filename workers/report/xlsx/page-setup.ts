import type { ReportDocument } from '#shared/rapor/document.ts';
import { resolveStyle } from '../layout/style.ts';
import { generationTime, SEPARATOR, singleLine } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import type { SheetSetup } from './book/sheet.ts';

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

/** A printed sheet leaves its workbook behind, so each names the company and the period itself. */
export function pageEdges(
  { scope, subtitle, title }: ReportDocument,
  rc: ReportRenderContext,
  heading?: string,
): Pick<SheetSetup, 'header' | 'footer'> {
  const named = SUBJECT_LABELS.flatMap((wanted) => scope.find(({ label }) => label === wanted)?.value ?? []);
  const subject = edgeText(named.join(SEPARATOR) || subtitle || title, HEADER_SIDE_LENGTH);
  const left = heading ? `&L${edgeText(heading, HEADER_SIDE_LENGTH)}` : '';
  return { header: `${left}&R${subject}`, footer: footerText(rc) };
}
