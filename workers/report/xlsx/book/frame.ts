// The parts that hold a workbook together.
import { columnLetters, onSheet } from './address.ts';
import type { SheetSetup } from './sheet.ts';
import { MAIN_SPACE, RELATIONS_SPACE, XML_START, xmlText } from './xml.ts';

export interface BookProperties {
  title: string;
  subject: string;
  /** In whose name it is written. */
  firm: string;
  /** Who had it written. */
  user: string;
  /**
   * Given as both the created and the modified time.
   */
  written: Date;
}

const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006';

/**
 * Written out in full because this relation type lies in the package namespace, unlike the short
 * names that Book.end passes beside it.
 */
export const CORE_PROPERTIES = `${PACKAGE}/relationships/metadata/core-properties`;

/**
 * Paths come relative to xl and get their prefix here. The defaults go by file extension and cover
 * relations and images; a part ending in xml needs an override, or it would count as plain XML.
 * The image extensions match the formats a Picture may have, since Book uses the format as the
 * file's extension.
 */
export function contentTypesXml(sheets: readonly string[], drawings: readonly string[]): string {
  const format = 'application/vnd.openxmlformats';
  const types = [
    ['/xl/workbook.xml', `${format}-officedocument.spreadsheetml.sheet.main+xml`],
    ...sheets.map((path) => [`/xl/${path}`, `${format}-officedocument.spreadsheetml.worksheet+xml`]),
    ...drawings.map((path) => [`/xl/${path}`, `${format}-officedocument.drawing+xml`]),
    ['/xl/styles.xml', `${format}-officedocument.spreadsheetml.styles+xml`],
    ['/xl/sharedStrings.xml', `${format}-officedocument.spreadsheetml.sharedStrings+xml`],
    ['/docProps/core.xml', `${format}-package.core-properties+xml`],
    ['/docProps/app.xml', `${format}-officedocument.extended-properties+xml`],
  ];
  return [
    `${XML_START}<Types xmlns="${PACKAGE}/content-types">`,
    `<Default Extension="rels" ContentType="${format}-package.relationships+xml"/>`,
    '<Default Extension="xml" ContentType="application/xml"/>',
    '<Default Extension="png" ContentType="image/png"/>',
    '<Default Extension="jpeg" ContentType="image/jpeg"/>',
    ...types.map(([path, type]) => `<Override PartName="${path}" ContentType="${type}"/>`),
    '</Types>',
  ].join('');
}

/**
 * The time is in UTC, cut to whole seconds: 2026-03-05T11:07:00.000Z becomes 2026-03-05T11:07:00Z.
 * An invalid date makes toISOString throw.
 */
export function corePropertiesXml({ title, subject, firm, user, written }: BookProperties): string {
  const moment = `${written.toISOString().slice(0, 19)}Z`;
  return [
    `${XML_START}<cp:coreProperties xmlns:cp="${PACKAGE}/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">`,
    `<dc:title>${xmlText(title)}</dc:title>`,
    `<dc:subject>${xmlText(subject)}</dc:subject>`,
    `<dc:creator>${xmlText(firm)}</dc:creator>`,
    `<cp:lastModifiedBy>${xmlText(user)}</cp:lastModifiedBy>`,
    `<dcterms:created xsi:type="dcterms:W3CDTF">${moment}</dcterms:created>`,
    `<dcterms:modified xsi:type="dcterms:W3CDTF">${moment}</dcterms:modified>`,
    '</cp:coreProperties>',
  ].join('');
}

/** Other programs take row heights and results as they are written only from a file of this kind. */
export const programPropertiesXml = ({ firm }: BookProperties): string =>
  `${XML_START}<Properties xmlns="${OFFICE}/extended-properties"><Application>Microsoft Excel</Application><Company>${xmlText(firm)}</Company><AppVersion>16.0300</AppVersion></Properties>`;

/**
 * The names belong to one sheet each, by its index from 0, whereas sheetId in workbookXml counts
 * from 1.
 */
function definedNames({ name, widths, hasHead, filteredTo }: SheetSetup, index: number): string {
  // The sheet's name is quoted for the formula first, then the whole range is escaped for XML.
  const defined = (attributes: string, range: string) =>
    `<definedName ${attributes} localSheetId="${index}">${xmlText(onSheet(name, range))}</definedName>`;
  // Four columns filtered to row 20 give $A$1:$D$20. The range must match the autoFilter that
  // Sheet.end writes, which is worked out from the same widths and last row.
  const last = columnLetters(widths.length - 1);
  return [
    filteredTo ? defined('name="_xlnm._FilterDatabase" hidden="1"', `$A$1:$${last}$${filteredTo}`) : '',
    hasHead ? defined('name="_xlnm.Print_Titles"', '$1:$1') : '',
  ].join('');
}

/** The sheets are its first relations, in their order. */
export function workbookXml(sheets: readonly SheetSetup[], hasFormulas: boolean): string {
  // Sheets with neither a filter nor a head add nothing. If that holds for all, the text stays
  // empty and the definedNames element is left out below.
  const names = sheets.map(definedNames).join('');
  // The elements stand in the order the format prescribes. Each sheet's rId counts on Book.end
  // listing the worksheets first. With formulas in the book, Excel is told to calculate everything
  // on opening, so the stored results serve only until then.
  return [
    `${XML_START}<workbook xmlns="${MAIN_SPACE}" ${RELATIONS_SPACE}>`,
    '<fileVersion appName="xl"/><workbookPr/><bookViews><workbookView/></bookViews>',
    '<sheets>',
    ...sheets.map(
      ({ name }, index) => `<sheet name="${xmlText(name)}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`,
    ),
    '</sheets>',
    names && `<definedNames>${names}</definedNames>`,
    `<calcPr calcId="171027"${hasFormulas ? ' fullCalcOnLoad="1"' : ''}/>`,
    '</workbook>',
  ].join('');
}
