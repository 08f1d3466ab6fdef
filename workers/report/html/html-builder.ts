/*
 * Produces the HTML of each part of a report as strings, which the caller joins into a page.
 * Section methods wrap their content through #titled, except for warnings, which are an aside with
 * their own title. Values come formatted from the shared print helpers and are written by
 * valueElement. Nothing is kept between calls, so the order of the parts is the caller's choice.
 * Parts that have nothing to show, such as footnotes without notes, come back as an empty string.
 */
import type {
  ImageSection,
  KeyValueSection,
  ReportDocument,
  ReportSection,
  TableSection,
  WarningSection,
} from '#shared/rapor/document.ts';
import { type FormattedCell, formatReportCell, isNumericType } from '#shared/rapor/print/cell-format.ts';
import { collectFootnotes } from '#shared/rapor/print/footnotes.ts';
import { kunyeEntries } from '#shared/rapor/print/kunye.ts';
import { isWideTable } from '../layout/orientation.ts';
import { type ReportStyle, shownLogo } from '../layout/style.ts';
import { printedTable } from '../layout/tables.ts';
import {
  disclaimerOf,
  EMPTY_TABLE_TEXT,
  FOOTNOTES_HEADING,
  generationTime,
  metaLine,
  SEPARATOR,
  SIGNATURE_HEADING,
  type SignatureColumn,
  signatureColumns,
  sourceLine,
  type TitleEntries,
  WARNING_SYMBOLS,
  warningTitle,
} from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { ALIGN_CLASSES, valueElement } from './cells.ts';
import { attribute, bulletList, dataUri, escapeHtml, joined, lines, textElement } from './markup.ts';

/**
 * The class 'uyari' is already on every warning box, so the level of the same name needs a
 * different one.
 */
const WARNING_CLASSES = { bilgi: 'bilgi', uyari: 'uyari-seviye', kritik: 'kritik' } as const;
/**
 * Limits for the width a section asks for: 5 mm becomes 10, and 500 mm becomes 400.
 */
const IMAGE_WIDTH_MM = { least: 10, most: 400 };

/**
 * Label and value are escaped one by one, because the string around them is markup. Without
 * entries there is no paragraph, so no blank line appears.
 */
function entryLine(entries: TitleEntries, className: string): string {
  const parts = entries.map(
    ({ label, value }) => `<strong>${escapeHtml(label)}:</strong> ${escapeHtml(value)}`,
  );
  return parts.length ? `<p class="${className}">${parts.join(' &nbsp;·&nbsp; ')}</p>` : '';
}

/**
 * Gives plain, unescaped text such as 'label: value; label: value', meant to be joined with the
 * other facts of the footer.
 */
const scopeText = ({ scope }: ReportDocument) =>
  scope.map(({ label, value }) => `${label}: ${value}`).join('; ');

/**
 * A signer without a name gets a line to write on. The date is left to be filled in by hand for
 * everyone.
 */
const signatureBox = ({ role, name }: SignatureColumn) =>
  lines(
    '<div class="imza-kutu">',
    textElement('strong', role),
    `<p>Ad soyad: ${name ? escapeHtml(name) : '<span class="imza-cizgi"></span>'}</p>`,
    '<p>Tarih: <span class="imza-cizgi kisa"></span></p>',
    '<p class="imza-alan">İmza:</p>',
    '</div>',
  );

/** The markup of each part of one page. */
export class HtmlBuilder {
  readonly #document: ReportDocument;
  readonly #rc: ReportRenderContext;
  readonly #style: ReportStyle;

  constructor(document: ReportDocument, rc: ReportRenderContext, style: ReportStyle) {
    this.#document = document;
    this.#rc = rc;
    this.#style = style;
  }

  /**
   * The position of the logo changes only a class; the picture comes before the name in the markup
   * either way, and the style sheet does the placing.
   */
  header(): string {
    const { headerName, logoPosition } = this.#style;
    const logo = shownLogo(this.#style);
    return lines(
      '<header>',
      `<div class="${logoPosition === 'sag' ? 'marka sag' : 'marka'}">`,
      logo && `<img src="${dataUri(logo.data, logo.format)}" alt="${escapeHtml(headerName)} logosu">`,
      textElement('span', headerName, 'marka-ad'),
      '</div>',
      textElement('h1', this.#document.title),
      textElement('p', this.#document.subtitle, 'alt-baslik'),
      entryLine(this.#document.scope, 'kapsam'),
      entryLine(kunyeEntries(this.#document), 'kapsam kunye'),
      textElement('p', metaLine(this.#document, this.#rc), 'meta'),
      '</header>',
    );
  }

  /**
   * Ends with a newline when there is a heading, so #titled can put the content straight after it
   * and leave no blank line when there is none.
   */
  heading(text: string | undefined): string {
    return text ? `${textElement('h2', text)}\n` : '';
  }

  /**
   * The content is inserted as it is, so callers must hand over finished, escaped markup. Class
   * names are fixed words of this class and never report text.
   */
  #titled(className: string, heading: string | undefined, content: string): string {
    return `<section class="${className}">\n${this.heading(heading)}${content}\n</section>`;
  }

  section(section: ReportSection): string {
    // As there is no default case, strict null checks turn a section type without a branch into a
    // compile error.
    switch (section.type) {
      case 'table':
        return this.table(section);
      case 'keyValue':
        return this.keyValue(section);
      case 'warning':
        return this.warning(section);
      case 'image':
        return this.image(section);
      case 'paragraph':
        return this.#titled('paragraf', section.heading, `<p>${escapeHtml(section.text)}</p>`);
    }
  }

  table(section: TableSection): string {
    const { columns, aligns, rows, totals } = printedTable(section);
    // A column without a stated alignment falls back to left, for its head and its cells alike.
    const alignOf = (index: number) => aligns[index] ?? 'left';
    const labels = columns.map(
      ({ label }, index) =>
        `<th scope="col"${attribute('class', ALIGN_CLASSES[alignOf(index)])}>${escapeHtml(label)}</th>`,
    );
    // Body and totals share this function, so a total lines up with the column above it and gets
    // the same number look.
    const row = (cells: readonly FormattedCell[]) =>
      `<tr>${cells.map((cell, index) => valueElement('td', cell, alignOf(index), isNumericType(columns[index]?.type))).join('')}</tr>`;
    // The caption names the table and falls back from heading to sheet name to report title, so it
    // is not left out when the section has no heading. With no rows the joined string is empty,
    // and one cell across all columns says so instead.
    const content = lines(
      '<div class="tablo-kap"><table>',
      textElement('caption', section.heading || section.sheetName || this.#document.title, 'gizli'),
      `<thead><tr>${labels.join('')}</tr></thead>`,
      '<tbody>',
      rows.map(row).join('\n') ||
        `<tr><td class="bos" colspan="${columns.length}">${EMPTY_TABLE_TEXT}</td></tr>`,
      '</tbody>',
      totals && `<tfoot>${row(totals)}</tfoot>`,
      '</table></div>',
      section.source && textElement('p', sourceLine(section.source), 'kaynak'),
    );
    // Wide tables are only marked here; how they are shown is up to the style sheet.
    return this.#titled(isWideTable(section) ? 'tablo genis' : 'tablo', section.heading, content);
  }

  /**
   * Values stay left-aligned even when numeric, since they follow their labels and do not form a
   * column of figures; the number class is still set.
   */
  keyValue({ heading, items }: KeyValueSection): string {
    const pairs = items.map(
      (item) =>
        `<dt>${escapeHtml(item.label)}</dt>${valueElement('dd', formatReportCell(item.value, item), 'left', isNumericType(item.type))}`,
    );
    return this.#titled('anahtar-deger', heading, `<dl class="ozet">${pairs.join('\n')}</dl>`);
  }

  /**
   * The symbol stands before the title in the text itself, so the level does not depend on colour
   * alone.
   */
  warning(section: WarningSection): string {
    return lines(
      `<aside class="uyari ${WARNING_CLASSES[section.level]}" role="note">`,
      textElement('strong', `${WARNING_SYMBOLS[section.level]} ${warningTitle(section)}`),
      bulletList(section.messages),
      '</aside>',
    );
  }

  image({ heading, data, imageFormat, alt, widthMm, caption }: ImageSection): string {
    // The inner max applies the lower limit and the outer min the upper one. Only the width is
    // set, so the browser keeps the picture's proportions.
    const width = Math.min(IMAGE_WIDTH_MM.most, Math.max(IMAGE_WIDTH_MM.least, widthMm));
    const picture = `<img src="${dataUri(data, imageFormat)}" alt="${escapeHtml(alt)}" style="width:${width}mm">`;
    return this.#titled(
      'gorsel',
      heading,
      `<figure>${picture}${textElement('figcaption', caption)}</figure>`,
    );
  }

  /**
   * The same collected notes as in the Word output, here as a bullet list.
   */
  footnotes(): string {
    const notes = collectFootnotes(this.#document);
    return notes.length ? this.#titled('dipnot', FOOTNOTES_HEADING, bulletList(notes)) : '';
  }

  /**
   * Without signature columns the optional call gives undefined, and the whole section is dropped,
   * heading included.
   */
  signature(): string {
    const boxes = signatureColumns(this.#rc)?.map(signatureBox);
    return boxes
      ? this.#titled('imza', SIGNATURE_HEADING, lines('<div class="imza-satir">', ...boxes, '</div>'))
      : '';
  }

  footer(): string {
    // Source, scope, time and program version are joined into one line, so a saved or printed page
    // still tells where its figures came from.
    const facts = [
      sourceLine('Zevra kayıtları'),
      scopeText(this.#document),
      generationTime(this.#rc),
      `Program sürümü: ${this.#rc.appVersion}`,
    ];
    // Letters carry the footer text and the disclaimer but not the line of facts.
    return lines(
      '<footer>',
      textElement('p', this.#style.footerText, 'alt-bilgi'),
      textElement('p', disclaimerOf(this.#document)),
      !this.#document.isLetter && textElement('p', joined(facts, SEPARATOR)),
      '</footer>',
    );
  }
}
