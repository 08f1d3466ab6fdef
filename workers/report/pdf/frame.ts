// What stands around the sections: the title, the end of the report, and the edges of each page.
import type { ReportDocument } from '#shared/rapor/document.ts';
import { collectFootnotes } from '#shared/rapor/print/footnotes.ts';
import { LOGO_BOX, readImageSize } from '../layout/image-size.ts';
import { COLORS, type ReportStyle, shownLogo } from '../layout/style.ts';
import {
  disclaimerOf,
  FOOTNOTES_HEADING,
  metaLine,
  SEPARATOR,
  SIGNATURE_DATE,
  SIGNATURE_HEADING,
  SIGNATURE_LINE,
  type SignatureColumn,
  signatureColumns,
  singleLine,
  type TitleEntries,
  titleLines,
} from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { clippedLine } from './lines.ts';
import type { Run } from './pen.ts';
import { type Area, drawStrips, heightOf, row, type Strip, text } from './strips.ts';

const LOGO_GAP = 16;
const COLUMN_GAP = 16;

const muted = (words: string, size: number): Run => ({ text: words, size, color: COLORS.muted });

/** None also for a file that is no picture at all. */
function fittedLogo(style: ReportStyle) {
  const logo = shownLogo(style);
  // A picture's file name may tell the wrong kind; the library goes by the bytes.
  const size = logo && (readImageSize(logo.data, 'png') ?? readImageSize(logo.data, 'jpeg'));
  // A side of zero would make the scale below infinite, so such a picture counts as none.
  if (!logo || !size?.width || !size.height) return null;
  // The smaller ratio keeps the proportions and both sides inside the box. It isn't capped at 1,
  // so a picture smaller than the box grows to it.
  const scale = Math.min(LOGO_BOX.width / size.width, LOGO_BOX.height / size.height);
  return { data: logo.data, width: size.width * scale, height: size.height * scale };
}

/**
 * Logo, name and rule form one strip, so no page end can come between them. The taller of logo and
 * name sets the height, and both are centred in it.
 */
function headerBand(style: ReportStyle, area: Area): Strip {
  const logo = fittedLogo(style);
  const onRight = style.logoPosition === 'sag';
  // The name wraps in what the logo leaves. A logo on the left also pushes the name's start by
  // this much; one on the right only narrows it.
  const taken = logo ? logo.width + LOGO_GAP : 0;
  const runs = [{ text: style.headerName, size: 15, bold: true, color: style.accent }];
  const name = row(area, [{ runs, left: onRight ? 0 : taken, width: area.width - taken }]);
  const height = Math.max(heightOf(name), logo?.height ?? 0);
  const ruleGap = 6;
  return {
    height: height + ruleGap,
    draw(x, y) {
      if (logo) {
        const left = onRight ? x + area.width - logo.width : x;
        area.pen.picture(logo.data, left, y + (height - logo.height) / 2, logo.width, logo.height);
      }
      drawStrips(name, x, y + (height - heightOf(name)) / 2);
      area.pen.rule(x, y + height + ruleGap, area.width, 1.5, style.accent);
    },
  };
}

/** An entry that would be torn apart begins a new line. */
function entryRuns(entries: TitleEntries, { pen, width }: Area): Run[] {
  const separator = muted(SEPARATOR, 9);
  const gap = pen.width(SEPARATOR, separator);
  // The width filled so far on the present line, counted here because the choice between a
  // separator and a line break comes before the text is laid out.
  let used = 0;
  return entries.flatMap(({ label, value }, index) => {
    const runs = [
      { text: `${label}: `, size: 9, bold: true },
      { text: value, size: 9 },
    ];
    const length = runs.reduce((sum, run) => sum + pen.width(run.text, run), 0);
    // On a line of 515 points with 300 used and a gap of 20, an entry of 180 ends at 500 and
    // follows; one of 200 would end at 520, so it starts a new line and used becomes 200. An entry
    // wider than the line is broken inside, and the next one then starts a new line too.
    const follows = index > 0 && used + gap + length <= width;
    used = follows ? used + gap + length : length;
    return index ? [follows ? separator : muted('\n', 9), ...runs] : runs;
  });
}

export const titleBlock = (
  document: ReportDocument,
  style: ReportStyle,
  rc: ReportRenderContext,
  area: Area,
): Strip[] => {
  // Undefined for a letter, whose title block then ends with the scope and identity lines.
  const meta = metaLine(document, rc);
  return [
    headerBand(style, area),
    ...text(area, [{ text: document.title, size: 17, bold: true }], { before: 10 }),
    ...(document.subtitle ? text(area, [muted(document.subtitle, 10)], { before: 2 }) : []),
    ...titleLines(document).flatMap((entries, index) =>
      text(area, entryRuns(entries, area), { before: index ? 2 : 6 }),
    ),
    ...(meta ? text(area, [muted(meta, 7.5)], { before: 4, padBottom: 6 }) : []),
  ];
};

/**
 * `keep` ties the heading to the strip after it, so callers add it only when something follows.
 */
const closingHeading = (words: string, area: Area, before: number) =>
  text(area, [{ text: words, size: 9, bold: true }], { before, padBottom: 2, keep: true });

/**
 * Empty when there are no notes, heading included: renderPdf reads the length to decide whether
 * the last section must stay with them.
 */
export function footnotes(document: ReportDocument, area: Area): Strip[] {
  const notes = collectFootnotes(document).flatMap((note) => text(area, [muted(note, 7.5)], { before: 2 }));
  return notes.length ? closingHeading(FOOTNOTES_HEADING, area, 16).concat(notes) : [];
}

export function signatureBlock(rc: ReportRenderContext, area: Area): Strip[] {
  const columns = signatureColumns(rc);
  if (!columns) return [];
  // One gap is added to the width because the last column needs none after it. With three columns
  // on 515.28 points the step is 531.28 / 3 = 177.09 and each column 161.09 wide, so the last ends
  // at 354.19 + 161.09 = 515.28.
  const step = (area.width + COLUMN_GAP) / columns.length;
  // One row with a cell for each signer: a role or name that wraps makes the whole row taller, and
  // the lines below still start level.
  const across = (before: number, run: (column: SignatureColumn) => Run) =>
    row(
      area,
      columns.map((column, index) => ({ runs: [run(column)], left: index * step, width: step - COLUMN_GAP })),
      { before, keep: true },
    );
  return [
    ...closingHeading(SIGNATURE_HEADING, area, 22),
    ...across(4, ({ role }) => ({ text: role, size: 9, bold: true })),
    ...across(10, ({ name }) => ({ text: `Ad soyad: ${name ?? SIGNATURE_LINE}`, size: 8.5 })),
    ...across(10, () => ({ text: SIGNATURE_DATE, size: 8.5 })),
    ...across(26, () => ({ text: `İmza: ${SIGNATURE_LINE}`, size: 8.5 })),
  ];
}

/** A page that is taken out of the report still tells whose it is. */
export function runningHeader({ title, subtitle }: ReportDocument, style: ReportStyle, area: Area): Strip[] {
  const { pen, width } = area;
  // Breaks in the text are taken out before clipping, for clippedLine returns a text that fits as
  // it is. The header must stay one line high, as it has just the space between the page's header
  // margin and its content. The name gets a third of the width at most, so a long one can't crowd
  // out the title.
  const name = clippedLine(pen, muted(singleLine(style.headerName), 7.5), width / 3);
  const left = pen.width(name.text, name) + COLUMN_GAP;
  const subject = muted(singleLine(subtitle ? title + SEPARATOR + subtitle : title), 7.5);
  return row(area, [
    { runs: [name], left: 0, width: left },
    { runs: [clippedLine(pen, subject, width - left)], left, width: width - left, align: 'right' },
  ]);
}

/**
 * Called once with an empty label to measure the footer and again for each page with the real one.
 * The label has a column of its own, so its text doesn't change how the disclaimer wraps; it must
 * fit on one line there for the measured height to hold.
 */
export function pageFooter(
  document: ReportDocument,
  style: ReportStyle,
  area: Area,
  pageLabel: string,
): Strip[] {
  const labelWidth = 84;
  // The line break at the end of the footer text starts the disclaimer on a new line of the same
  // cell.
  const runs = [
    ...(style.footerText ? [{ text: `${style.footerText}\n`, size: 7 }] : []),
    muted(disclaimerOf(document), 6.5),
  ];
  return row(
    area,
    [
      { runs, left: 0, width: area.width - labelWidth },
      {
        runs: [{ text: pageLabel, size: 7 }],
        left: area.width - labelWidth,
        width: labelWidth,
        align: 'right',
      },
    ],
    { ruleTop: 0.5, padTop: 4 },
  );
}
