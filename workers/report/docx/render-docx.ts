/*
 * Assembles the Word file of a report and returns it as a buffer. Sections are grouped by page
 * orientation, and each group becomes a page section with its own width, header and footer. The
 * builder supplies the content, and the library packs the finished document at the end.
 */
import type { ISectionOptions } from 'docx';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { orientationGroups } from '../layout/orientation.ts';
import { resolveStyle } from '../layout/style.ts';
import { programName, singleLine } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { DocxBuilder } from './docx-builder.ts';
import { signatureBlock } from './signature.ts';
import { contentWidth, MARGIN_TWIPS, PAGE_TWIPS, TEXT } from './units.ts';

/**
 * In twips. Left and right must stay the margins that contentWidth subtracts, or tables and tab
 * stops no longer match the text area. Header and footer are distances from the page edge.
 */
const PAGE_MARGINS = {
  top: 1100,
  bottom: 1300,
  left: MARGIN_TWIPS,
  right: MARGIN_TWIPS,
  header: 500,
  footer: 450,
};

export async function renderDocx(document: ReportDocument, rc: ReportRenderContext): Promise<Buffer> {
  // Loaded on the first call, so the library costs nothing until a Word file is wanted.
  const docx = await import('docx');
  const style = resolveStyle(rc.brand, rc.layout);
  const builder = new DocxBuilder(docx, document, rc, style);
  const groups = orientationGroups(document);
  const pageSections: ISectionOptions[] = [];

  for (const [index, { orientation, sections }] of groups.entries()) {
    const width = contentWidth(orientation);
    // With a single group both this condition and the one for the last group hold, and that
    // section gets title, notes and signatures together.
    const parts = index === 0 ? [builder.titleBlock(width)] : [];
    for (const section of sections) parts.push(builder.section(section, width));
    if (index === groups.length - 1) parts.push(builder.footnotes(), signatureBlock(docx, rc, width));
    // The size is given upright in both cases; the library swaps the sides for landscape.
    const size = { ...PAGE_TWIPS, orientation: orientation === 'yatay' ? 'landscape' : 'portrait' } as const;
    pageSections.push({
      properties: { page: { size, margin: PAGE_MARGINS } },
      headers: { default: builder.runningHeader(width) },
      footers: { default: builder.footer() },
      children: parts.flat(),
    });
  }

  const file = new docx.Document({
    creator: singleLine(style.headerName),
    lastModifiedBy: singleLine(rc.generatedBy),
    title: singleLine(document.title),
    subject: document.code,
    description: singleLine(`${document.title} — ${programName(rc)}`),
    styles: {
      default: {
        document: { run: { font: 'Calibri', size: 20, color: TEXT, language: { value: 'tr-TR' } } },
      },
    },
    sections: pageSections,
  });
  return docx.Packer.toBuffer(file);
}
