/*
 * Turns each section of a report into strips, the pieces that are later spread over pages.
 * renderSection picks the builder by the section's type, and each builder measures against the
 * area it is given, so the same section fits upright and landscape pages. Nothing is drawn here:
 * strips carry their heights and are drawn once their page is known. Where strips belong together,
 * such as a heading and what it introduces, `keep` ties one to the next.
 */
import type {
  ImageSection,
  KeyValueSection,
  ParagraphSection,
  ReportSection,
  WarningSection,
} from '#shared/rapor/document.ts';
import { formatReportCell } from '#shared/rapor/print/cell-format.ts';
import { pictureSize } from '../layout/image-size.ts';
import { COLORS } from '../layout/style.ts';
import { LABEL_COLUMN_SHARE } from '../layout/tables.ts';
import { WARNING_SYMBOLS, warningTitle } from '../layout/wording.ts';
import { type Area, heightOf, row, type Strip, text } from './strips.ts';
import { cellRun, tableNode } from './table.ts';

const POINTS_PER_INCH = 72;
const BULLET = '•  ';

/** `alone`: nothing follows that it could stay with. */
const sectionHeading = (heading: string | undefined, area: Area, alone = false): Strip[] =>
  heading
    ? text(area, [{ text: heading, size: 11, bold: true, color: area.accent }], {
        before: 14,
        padBottom: 4,
        keep: !alone,
      })
    : [];

function keyValueNode({ heading, items }: KeyValueSection, area: Area): Strip[] {
  const padding = 5;
  // Label and value share one split for all items, so the values line up whatever the length of
  // the labels.
  const split = area.width * LABEL_COLUMN_SHARE;
  // Each item is a row of its own, so a long list can go on over a page end. The first row alone
  // draws a rule above itself; the others have the bottom rule of the row before. The item is also
  // passed as the format of its value: with type `para`, −150 becomes −1,50 ₺.
  const rows = items.flatMap((item, index) =>
    row(
      area,
      [
        {
          runs: [{ text: item.label, size: 9, color: COLORS.muted }],
          left: padding,
          width: split - 2 * padding,
        },
        {
          runs: [cellRun(formatReportCell(item.value, item), 9)],
          left: split + padding,
          width: area.width - split - 2 * padding,
        },
      ],
      {
        padTop: 3,
        padBottom: 3,
        ruleBottom: 0.25,
        ...(!index && { ruleTop: 0.25, before: heading ? 0 : 10 }),
      },
    ),
  );
  // Without items the heading is the last strip and mustn't ask to stay with whatever section
  // comes next.
  return [...sectionHeading(heading, area, !items.length), ...rows];
}

function warningNode(section: WarningSection, area: Area): Strip[] {
  const { level, messages } = section;
  // Fill and bar are given to every row, so that rows drawn one below the other look like a single
  // box, even where a page end divides them.
  const box = { fill: COLORS.warning[level].fill, bar: COLORS.warning[level].border };
  const left = 11;
  const width = area.width - left - 8;
  const bullet = { text: BULLET, size: 8.5 };
  // The bullet gets a cell as wide as itself, so the further lines of a long message start under
  // its text and not under the bullet.
  const hang = area.pen.width(BULLET, bullet);
  const title = { text: `${WARNING_SYMBOLS[level]}  ${warningTitle(section)}`, size: 9, bold: true };
  // The title closes the box with its bottom padding only when no message follows; otherwise the
  // last message does, and the title stays with the first.
  return [
    ...row(area, [{ runs: [title], left, width }], {
      ...box,
      before: 8,
      padTop: 5,
      padBottom: messages.length ? 0 : 6,
      keep: messages.length > 0,
    }),
    ...messages.flatMap((message, index) =>
      row(
        area,
        [
          { runs: [bullet], left, width: hang },
          { runs: [{ ...bullet, text: message }], left: left + hang, width: width - hang },
        ],
        { ...box, padTop: 2, padBottom: index === messages.length - 1 ? 6 : 0 },
      ),
    ),
  ];
}

/**
 * A heading brings its own space, so the text adds 8 points above itself only when there is none.
 */
const paragraphNodes = (section: ParagraphSection, area: Area): Strip[] => [
  ...sectionHeading(section.heading, area),
  ...text(area, [{ text: section.text, size: 9 }], { before: section.heading ? 0 : 8 }),
];

function imageNode(section: ImageSection, area: Area): Strip[] {
  const heading = sectionHeading(section.heading, area);
  const caption = section.caption
    ? text(area, [{ text: section.caption, size: 8, color: COLORS.muted }], { before: 3, align: 'center' })
    : [];
  const before = 4;
  // Heading, caption and the gap are taken off the page's height first, so all of them fit on one
  // page with the picture. Without that, a tall picture would leave no room for its caption.
  const { width, height } = pictureSize(section, POINTS_PER_INCH, {
    width: area.width,
    height: area.height - heightOf([...heading, ...caption]) - before,
  });
  // Centred by its fitted width; `x` is the left edge of the area.
  const draw = (x: number, y: number) =>
    area.pen.picture(section.data, x + (area.width - width) / 2, y, width, height);
  return [...heading, { height, before, keep: caption.length > 0, draw }, ...caption];
}

/**
 * There is no default case: with strict null checks, a new section type fails to compile until it
 * gets a case here.
 */
export function renderSection(section: ReportSection, area: Area): Strip[] {
  switch (section.type) {
    case 'table':
      return sectionHeading(section.heading, area).concat(tableNode(section, area));
    case 'keyValue':
      return keyValueNode(section, area);
    case 'warning':
      return warningNode(section, area);
    case 'paragraph':
      return paragraphNodes(section, area);
    case 'image':
      return imageNode(section, area);
  }
}
