/*
 * Puts a whole report into a single HTML string. The style is resolved first, the builder then
 * supplies the markup of each part, and the page is joined in reading order: header, sections,
 * footnotes, signatures, footer.
 */
import type { ReportDocument } from '#shared/rapor/document.ts';
import { resolveStyle } from '../layout/style.ts';
import { programName } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { HtmlBuilder } from './html-builder.ts';
import { escapeHtml, lines, textElement } from './markup.ts';
import { styles } from './styles.ts';

/** The page's own styles and embedded pictures, nothing else. */
export const HTML_REPORT_CSP =
  "default-src 'none'; style-src 'unsafe-inline'; img-src data:; base-uri 'none'; form-action 'none'";

/** One page that needs nothing beside itself: the preview in the window, and the saved file. */
export function buildHtml(document: ReportDocument, rc: ReportRenderContext): string {
  // Resolved once and shared by the builder and the style sheet, so name and accent agree.
  const style = resolveStyle(rc.brand, rc.layout);
  const builder = new HtmlBuilder(document, rc, style);
  // The policy blocks scripts and outside sources; pictures therefore have to be data URIs and
  // styles inline, or the browser refuses them.
  return lines(
    '<!doctype html>',
    '<html lang="tr">',
    '<head>',
    '<meta charset="utf-8">',
    `<meta http-equiv="Content-Security-Policy" content="${HTML_REPORT_CSP}">`,
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<meta name="generator" content="${escapeHtml(programName(rc))}">`,
    textElement('title', `${document.title} — ${style.headerName}`),
    `<style>${styles(style.accent)}</style>`,
    '</head>',
    '<body>',
    '<main class="sayfa">',
    builder.header(),
    ...document.sections.map((section) => builder.section(section)),
    builder.footnotes(),
    builder.signature(),
    builder.footer(),
    '</main>',
    '</body>',
    '</html>\n',
  );
}
