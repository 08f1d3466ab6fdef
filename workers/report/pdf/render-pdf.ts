/*
 * Lays out the whole report first and draws it afterwards, because each footer names the total
 * number of pages. Sections come in groups of one page orientation; each group becomes strips,
 * which paginate cuts into pages for the given height. The second pass adds the pages to the PDF
 * and draws header, strips and footer at fixed places. Layout already needs the pen, since text is
 * measured with the PDF's own fonts.
 */
import { buffer } from 'node:stream/consumers';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { orientationGroups, type PageOrientation } from '../layout/orientation.ts';
import { resolveStyle } from '../layout/style.ts';
import { programName } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { loadFonts, resolveFontsDir } from './fonts.ts';
import { footnotes, pageFooter, runningHeader, signatureBlock, titleBlock } from './frame.ts';
import { Pen } from './pen.ts';
import { renderSection } from './sections.ts';
import { type Area, drawStrips, heightOf, paginate, type Strip, withNext } from './strips.ts';

/** A4, in points. */
const PAPER: Readonly<Record<PageOrientation, [width: number, height: number]>> = {
  dikey: [595.28, 841.89],
  yatay: [841.89, 595.28],
};
/**
 * The running header starts at `header` and the content at `top`, which leaves the header 20
 * points.
 */
const MARGIN = { side: 40, header: 24, top: 44, aboveFooter: 12, bottom: 24 };

interface Page {
  orientation: PageOrientation;
  area: Area;
  strips: readonly Strip[];
}

/**
 * Imported on demand, so the library is loaded only when a PDF is asked for.
 */
async function loadPdfGenerator(fontsDir: string | undefined) {
  const { default: PDFDocument } = await import('pdfkit');
  return { PDFDocument, fonts: loadFonts(resolveFontsDir(fontsDir)) };
}

export async function renderPdf(document: ReportDocument, rc: ReportRenderContext): Promise<Buffer> {
  const { PDFDocument, fonts } = await loadPdfGenerator(rc.fontsDir);
  const style = resolveStyle(rc.brand, rc.layout);
  const pdf = new PDFDocument({
    autoFirstPage: false,
    // Else the library reads a font of its own from its package, which the built program doesn't have.
    font: '',
    pdfVersion: '1.5',
    lang: 'tr-TR',
    displayTitle: true,
    info: {
      Title: document.title,
      Subject: document.code,
      Author: style.headerName,
      Creator: programName(rc),
      CreationDate: rc.generatedAt,
    },
  });
  const pen = new Pen(pdf, fonts);

  // The footer's height depends on how its text wraps at this width, so it is measured for each
  // orientation. Upright, the width is 595.28 − 80 = 515.28, and the strips get 841.89 − 44 − 24 −
  // 12 = 761.89 less the footer.
  function areaOf(orientation: PageOrientation): Area {
    const [width, height] = PAPER[orientation];
    const whole = { pen, accent: style.accent, width: width - 2 * MARGIN.side, height };
    const footer = heightOf(pageFooter(document, style, whole, '')) + MARGIN.aboveFooter;
    return { ...whole, height: height - MARGIN.top - MARGIN.bottom - footer };
  }

  const groups = orientationGroups(document);
  const pages: Page[] = [];
  for (const [index, { orientation, sections }] of groups.entries()) {
    const area = areaOf(orientation);
    const parts = index === 0 ? [titleBlock(document, style, rc, area)] : [];
    // Made before the sections, since the last one needs to know whether notes follow it.
    const notes = index === groups.length - 1 ? footnotes(document, area) : [];
    for (const [at, section] of sections.entries()) {
      const strips = renderSection(section, area);
      const next = sections[at + 1];
      // A note stays on its table's page: the box before the table, and the footnotes behind the last one.
      const keeps = next ? section.type === 'warning' && next.type === 'table' : notes.length > 0;
      parts.push(keeps ? withNext(strips) : strips);
    }
    if (index === groups.length - 1) parts.push(notes, signatureBlock(rc, area));
    // Each group is cut into pages separately, so a change of orientation starts a new page.
    for (const strips of paginate(parts.flat(), area.height)) pages.push({ orientation, area, strips });
  }

  for (const [index, { orientation, area, strips }] of pages.entries()) {
    // With a margin of its own the library would add a page when text is set near the foot.
    pdf.addPage({ size: PAPER[orientation], margin: 0 });
    // The first page has the title block instead.
    if (index) drawStrips(runningHeader(document, style, area), MARGIN.side, MARGIN.header);
    drawStrips(strips, MARGIN.side, MARGIN.top);
    const footer = pageFooter(document, style, area, `Sayfa ${index + 1} / ${pages.length}`);
    drawStrips(footer, MARGIN.side, MARGIN.top + area.height + MARGIN.aboveFooter);
  }
  // The stream closes only after this; without it the buffer would never be complete.
  pdf.end();
  return buffer(pdf);
}
