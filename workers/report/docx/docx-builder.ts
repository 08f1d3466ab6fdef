/*
 * Turns the parts of a report into paragraphs and tables for Word: title band, sections, running
 * header, footer and footnotes. The caller asks for the parts one at a time and puts them in page
 * order; no method changes the builder, so the calls need no order among themselves. Text width is
 * passed in as twips because it differs between upright and sideways pages. The docx library is
 * imported for its types only, and its classes are reached through the module object given to the
 * constructor. Report texts become runs in the helpers of units.ts, which settle size, colour and
 * line breaks.
 */
import type { Footer, Header, ImageRun, IParagraphOptions, Paragraph, ParagraphChild } from 'docx';
import type {
  ImageSection,
  KeyValueSection,
  ReportDocument,
  ReportSection,
  TableSection,
  WarningSection,
} from '#shared/rapor/document.ts';
import { formatReportCell } from '#shared/rapor/print/cell-format.ts';
import { collectFootnotes } from '#shared/rapor/print/footnotes.ts';
import {
  fitInto,
  type ImageSize,
  LOGO_BOX,
  PIXELS_PER_INCH,
  pictureSize,
  readImageSize,
} from '../layout/image-size.ts';
import { bareColor, COLORS, type ReportStyle, shownLogo } from '../layout/style.ts';
import { LABEL_COLUMN_SHARE } from '../layout/tables.ts';
import {
  disclaimerOf,
  FOOTNOTES_HEADING,
  metaLine,
  SEPARATOR,
  singleLine,
  type TitleEntries,
  titleLines,
  warningTitle,
} from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { cellLook, tableBlocks } from './table.ts';
import {
  type Block,
  CELL_MARGIN_TWIPS,
  contentWidth,
  type Docx,
  fixedTable,
  line,
  MUTED,
  type RunLook,
  runs,
  shaded,
  spacer,
  TEXT,
  TWIPS_PER_PIXEL,
  textParagraph,
  twips,
} from './units.ts';

/** What a page leaves for a picture between its heading and its caption. */
const PICTURE_HEIGHT_PIXELS = { dikey: 860, yatay: 530 };

/** The blocks of each part of one document; widths are twips. */
export class DocxBuilder {
  readonly #docx: Docx;
  readonly #document: ReportDocument;
  readonly #rc: ReportRenderContext;
  readonly #style: ReportStyle;
  /**
   * Worked out once, because the name band, the rule under it and the section headings share it.
   */
  readonly #accent: string;

  constructor(docx: Docx, document: ReportDocument, rc: ReportRenderContext, style: ReportStyle) {
    this.#docx = docx;
    this.#document = document;
    this.#rc = rc;
    this.#style = style;
    this.#accent = bareColor(style.accent);
  }

  #text(text: string, look: RunLook, options?: IParagraphOptions): Paragraph {
    return textParagraph(this.#docx, text, look, options);
  }

  #picture(
    { data, format }: NonNullable<ReportStyle['logo']>,
    transformation: ImageSize,
    { name, title, description }: Record<'name' | 'title' | 'description', string>,
  ): ImageRun {
    // Title and description are stored as attributes of the drawing, not as runs, so they can hold
    // no line break and are put on one line first.
    const altText = { name, title: singleLine(title), description: singleLine(description) };
    // Any format other than 'png' is declared as 'jpg', the library's name for JPEG.
    return new this.#docx.ImageRun({ type: format === 'png' ? 'png' : 'jpg', data, transformation, altText });
  }

  /** One part at the left margin, the other at the right. */
  #spread(left: ParagraphChild[], right: ParagraphChild[]): ParagraphChild[] {
    // The tab reaches the right margin only if the paragraph has a right tab stop at the text
    // width. Both users, titleBlock and runningHeader, set one; a new caller must do so too.
    return [...left, new this.#docx.TextRun({ children: [new this.#docx.Tab()] }), ...right];
  }

  heading(text: string | undefined): Block[] {
    if (!text) return [];
    // keepNext stops a heading from being left alone at the foot of a page. The outline level puts
    // it in Word's navigation pane although no heading style is used.
    const options = { spacing: { before: 240, after: 80 }, keepNext: true, outlineLevel: 0 };
    return [this.#text(text, { size: 11.5, bold: true, color: this.#accent }, options)];
  }

  #aboveTable(heading: string | undefined): Block[] {
    // A heading paragraph already keeps this table apart from one before it. Without a heading the
    // spacer has to do that, or Word would merge the two.
    return heading ? this.heading(heading) : [spacer(this.#docx)];
  }

  paragraph(text: string): Paragraph {
    // Line spacing counts in 240ths of a line, so 276 is 1.15 lines.
    return this.#text(text, { size: 9.5 }, { spacing: { after: 80, line: 276 } });
  }

  #bandRuns(): ParagraphChild[] {
    const { headerName, logoPosition } = this.#style;
    const look = { size: 15, bold: true, color: this.#accent };
    const name = runs(this.#docx, headerName, look);
    const logo = shownLogo(this.#style);
    if (!logo) return name;
    // The logo is scaled into its box with its proportions kept: one of 600 × 100 pixels comes out
    // at 120 × 20.
    const size = fitInto(readImageSize(logo.data, logo.format), LOGO_BOX.width, LOGO_BOX.height);
    const picture = this.#picture(logo, size, {
      name: 'logo',
      title: 'Logo',
      description: `${headerName} logosu`,
    });
    // On the right, the logo is pushed over by a tab; on the left, it stands before the name with
    // three spaces between them.
    return logoPosition === 'sag'
      ? this.#spread(name, [picture])
      : [picture, ...runs(this.#docx, '   ', look), ...name];
  }

  #entryLine(entries: TitleEntries, before: number): Paragraph {
    // The separator goes before each entry but the first, whose index 0 counts as false. flatMap
    // keeps the runs in one flat list, as a paragraph expects.
    const children = entries.flatMap(({ label, value }, index) => [
      ...(index ? runs(this.#docx, SEPARATOR, { size: 9, color: MUTED }) : []),
      ...runs(this.#docx, `${label}: `, { size: 9, bold: true }),
      ...runs(this.#docx, value, { size: 9 }),
    ]);
    return new this.#docx.Paragraph({ children, spacing: { before, after: 40 } });
  }

  /**
   * The width serves only the tab stop that carries a logo to the right margin. The first entry
   * line gets 100 twips (5 points) above it and later ones none, so the lines read as one group.
   * Subtitle and meta line leave no blank paragraph when they are empty.
   */
  titleBlock(width: number): Block[] {
    const { title, subtitle } = this.#document;
    const meta = metaLine(this.#document, this.#rc);
    return [
      new this.#docx.Paragraph({
        children: this.#bandRuns(),
        tabStops: [{ type: 'right', position: width }],
        border: { bottom: { ...line(12, this.#accent), space: 6 } },
        spacing: { after: 160 },
      }),
      this.#text(title, { size: 17, bold: true }, { spacing: { after: 40 } }),
      ...(subtitle ? [this.#text(subtitle, { size: 10, color: MUTED }, { spacing: { after: 40 } })] : []),
      ...titleLines(this.#document).map((entries, index) => this.#entryLine(entries, index ? 0 : 100)),
      ...(meta ? [this.#text(meta, { size: 7.5, color: MUTED }, { spacing: { after: 120 } })] : []),
    ];
  }

  section(section: ReportSection, width: number): Block[] {
    // There is no default case: under strict null checks, a new section type without a branch here
    // is a compile error instead of a part silently left out.
    switch (section.type) {
      case 'table':
        return this.table(section, width);
      case 'keyValue':
        return this.keyValue(section, width);
      case 'warning':
        return this.warning(section, width);
      case 'image':
        return this.image(section, width);
      case 'paragraph':
        return [...this.heading(section.heading), this.paragraph(section.text)];
    }
  }

  table(section: TableSection, width: number): Block[] {
    return [...this.#aboveTable(section.heading), ...tableBlocks(this.#docx, section, width)];
  }

  keyValue({ heading, items }: KeyValueSection, width: number): Block[] {
    // A table needs rows, so an empty list leaves just its heading, or nothing at all if it has
    // none.
    if (!items.length) return this.heading(heading);
    // Only the label column is rounded. The value column takes the rest, so the two add up to
    // exactly the given width.
    const labelWidth = Math.floor(width * LABEL_COLUMN_SHARE);
    const cell = (cellWidth: number, text: string, look: RunLook) =>
      new this.#docx.TableCell({
        width: twips(cellWidth),
        borders: { bottom: line(2) },
        children: [this.#text(text, look)],
      });
    const rows = items.map((item) => {
      const value = formatReportCell(item.value, item);
      const children = [
        cell(labelWidth, item.label, { size: 9, color: MUTED }),
        cell(width - labelWidth, value.text, cellLook(value, 9)),
      ];
      return new this.#docx.TableRow({ children, cantSplit: true });
    });
    const margins = { top: 50, bottom: 50, left: CELL_MARGIN_TWIPS, right: CELL_MARGIN_TWIPS };
    return [
      ...this.#aboveTable(heading),
      fixedTable(this.#docx, [labelWidth, width - labelWidth], rows, { margins }),
    ];
  }

  warning(section: WarningSection, width: number): Block[] {
    const { fill, border } = COLORS.warning[section.level];
    // The bullet is typed as text, not made as a Word list. The hanging indent starts the first
    // line at the edge and sets wrapped lines in by 160 twips (8 points), under the message's own
    // text.
    const bullet = { spacing: { before: 30 }, indent: { left: 160, hanging: 160 } };
    // The box is a table with a single cell, which lets it carry a fill and a thick bar on its
    // left side only; 24 eighths make a bar of 3 points.
    const box = new this.#docx.TableCell({
      width: twips(width),
      shading: shaded(fill),
      borders: { left: line(24, bareColor(border)) },
      children: [
        this.#text(warningTitle(section), { size: 9, bold: true }),
        ...section.messages.map((message) => this.#text(`•  ${message}`, { size: 8.5 }, bullet)),
      ],
    });
    // A box that does not fit on the rest of the page moves to the next one whole.
    const rows = [new this.#docx.TableRow({ children: [box], cantSplit: true })];
    const margins = { top: 80, bottom: 80, left: 140, right: 140 };
    // The title sits inside the table, so no paragraph of its own parts the box from a table
    // before it; the spacer is needed every time.
    return [spacer(this.#docx), fixedTable(this.#docx, [width], rows, { margins })];
  }

  image(section: ImageSection, width: number): Block[] {
    const { heading, caption, data, imageFormat: format, alt } = section;
    // The limits are pixels: an upright page of 10206 twips leaves 680.4. The orientation is read
    // back from the width, as only a sideways page is wider than contentWidth('dikey'), and that
    // page gets the lower height limit.
    const size = pictureSize(section, PIXELS_PER_INCH, {
      width: width / TWIPS_PER_PIXEL,
      height: PICTURE_HEIGHT_PIXELS[width > contentWidth('dikey') ? 'yatay' : 'dikey'],
    });
    const picture = this.#picture({ data, format }, size, {
      name: 'grafik',
      title: heading || 'Grafik',
      description: alt,
    });
    // Heading, picture and caption are chained by keepNext so that they land on the same page.
    // Without a caption the chain ends at the picture, which must not drag the next section along.
    return [
      ...this.heading(heading),
      new this.#docx.Paragraph({
        children: [picture],
        alignment: 'center',
        spacing: { before: 80 },
        keepNext: !!caption,
      }),
      ...(caption ? [this.#text(caption, { size: 8, color: MUTED }, { alignment: 'center' })] : []),
    ];
  }

  /**
   * Made anew for each page section, because the tab stop has to match that section's width.
   */
  runningHeader(width: number): Header {
    const small = (text: string) => runs(this.#docx, text, { size: 8, color: MUTED });
    const children = this.#spread(small(this.#style.headerName), small(this.#document.title));
    const paragraph = new this.#docx.Paragraph({ children, tabStops: [{ type: 'right', position: width }] });
    return new this.#docx.Header({ children: [paragraph] });
  }

  footer(): Footer {
    const { Footer, PageNumber, Paragraph, TextRun } = this.#docx;
    // The PageNumber values turn into live fields only when given as children of a run; passed as
    // text they would print as words. These runs bypass the shared helper, so their size is in
    // half points: 16 is 8 points.
    const pageNumber = ['Sayfa ', PageNumber.CURRENT, ' / ', PageNumber.TOTAL_PAGES].map(
      (part) => new TextRun({ children: [part], size: 16, color: TEXT }),
    );
    // The top border of the first paragraph is the line that parts the footer from the page.
    const rule = { border: { top: { ...line(4), space: 4 } }, spacing: { before: 40 } };
    return new Footer({
      children: [
        this.#text(this.#style.footerText, { size: 7.5 }, rule),
        this.#text(disclaimerOf(this.#document), { size: 7, color: MUTED }),
        new Paragraph({ children: pageNumber, alignment: 'right' }),
      ],
    });
  }

  /**
   * The notes are ordinary paragraphs placed after the last section, not Word footnotes at the
   * foot of each page. With no notes the heading is left out too.
   */
  footnotes(): Block[] {
    const notes = collectFootnotes(this.#document);
    if (!notes.length) return [];
    const spacing = { before: 280, after: 40 };
    return [
      this.#text(FOOTNOTES_HEADING, { size: 9, bold: true }, { spacing, keepNext: true }),
      ...notes.map((note) => this.#text(note, { size: 8, color: MUTED }, { spacing: { after: 20 } })),
    ];
  }
}
