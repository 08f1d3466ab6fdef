/*
 * Checks the layout rules that need no finished report: which texts and colour win, which way a
 * page turns, and how large an image is and becomes. Sample sections go straight into the layout
 * functions, and the images are built in memory, byte by byte where a JPEG's structure matters.
 */
import { expect, test } from 'vitest';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { amountTable, pngOf, renderContext } from '../testing/samples.ts';
import { testDocument } from '../testing/test-document.ts';
import { fitInto, readImageSize } from './image-size.ts';
import { orientationGroups, sectionOrientation } from './orientation.ts';
import { COLORS, resolveStyle } from './style.ts';

test('a template’s texts and colour win over the brand’s; a colour that isn’t one is never written', () => {
  const { brand, layout } = renderContext();
  const own = { ...layout, headerText: 'Denetim', footerText: 'Gizli', color: '#AA0000' };
  expect(resolveStyle(brand, own)).toMatchObject({
    headerName: 'Denetim',
    footerText: 'Gizli',
    accent: '#AA0000',
  });
  // A blank header counts as empty because it is trimmed before the brand's name steps in.
  expect(resolveStyle(brand, { ...layout, headerText: ' ' })).toMatchObject({
    headerName: brand.name,
    footerText: brand.footer,
    accent: brand.color,
  });
  // Begins with a valid colour, so it is refused only because safeColor tests the whole string.
  expect(resolveStyle(brand, { ...layout, color: '#000000}</style>' }).accent).toBe(COLORS.text);
});

/**
 * Six rows are one more than isWideTable lets wrap freely, so the width of the amounts counts and
 * not just the least width.
 */
const amounts = (count: number, amount: number) =>
  amountTable(Array(6).fill({ a: amount }), {
    columns: Array(count).fill({ key: 'a', label: 'Ay', type: 'para' }),
  });

test('a sentence between two turned tables stays on their pages', () => {
  const turned = amountTable([], { landscape: true });
  const text = { type: 'paragraph', text: 'a' } as const;
  // The first text has no turned group before it and the last no turned table after it, so both
  // stay upright; the middle one joins its neighbours.
  const groups = orientationGroups(testDocument(text, turned, text, turned, text));
  expect(groups.map(({ sections }) => sections.length)).toEqual([1, 3, 1]);
});

// Each column counts its width plus a gap of 2 against 116, so eight equal columns turn the page
// above 12.5 characters each. The seven columns of long words stay upright because a single row
// counts only its least widths; at 20 characters each they would need 7 × 22 = 154.
test.each<[string, ReportSection, ReportDocument['orientation'], string]>([
  ['eight small amounts', amounts(8, 100_00), 'otomatik', 'dikey'],
  ['eight large amounts', amounts(8, 12_345_678_901_00), undefined, 'yatay'],
  ['a long text', amountTable([{ ad: 'uzun bir açıklama '.repeat(30) }]), 'otomatik', 'dikey'],
  ['a wide table that declines', { ...amounts(8, 12_345_678_901_00), landscape: false }, 'otomatik', 'dikey'],
  ['a wide table in an upright report', amounts(8, 12_345_678_901_00), 'dikey', 'dikey'],
  [
    'a few rows with long words',
    amountTable([{ a: 'Katma değer vergisi istisnası' }], {
      columns: Array(7).fill({ key: 'a', label: 'Konu' }),
    }),
    'otomatik',
    'dikey',
  ],
  ['a table that asks for it', amountTable([], { landscape: true }), 'dikey', 'yatay'],
  ['a paragraph in a landscape report', { type: 'paragraph', text: 'a' }, 'yatay', 'yatay'],
])('the page for %s', (_name, section, orientation, expected) => {
  // An undefined orientation adds no key, so the sample document's own setting stays.
  expect(sectionOrientation(section, { ...testDocument(), ...(orientation && { orientation }) })).toBe(
    expected,
  );
});

/**
 * Height stands before width: 0064 is 100 and 0258 is 600, read 5 and 7 bytes after the marker's
 * start.
 */
const PROGRESSIVE_FRAME = 'ffc2 0011 08 0064 0258 03 0000';
/**
 * The spaces only help the reader and must go, since Buffer stops decoding hex at the first other
 * character.
 */
const jpeg = (segments: string) => Buffer.from(`ffd8${segments}`.replaceAll(' ', ''), 'hex');
const SIZE = { width: 600, height: 100 };

// The frame is doubled in the JPEG named PNG so that its 26 bytes pass the least length of 24 and
// the signature has to refuse it. The table segment's length of 8 includes its own two bytes, so
// the reader lands on the real frame behind the false one.
test.each([
  [
    'a PNG inside a larger buffer',
    Buffer.concat([Buffer.alloc(3), pngOf(600, 100)]).subarray(3),
    'png',
    SIZE,
  ],
  ['a PNG cut short', pngOf(600, 100).subarray(0, 23), 'png', null],
  ['a JPEG named PNG', jpeg(PROGRESSIVE_FRAME.repeat(2)), 'png', null],
  ['tables that look like a frame', jpeg(`ffc4 0008 ffc0 0001 0001 ${PROGRESSIVE_FRAME}`), 'jpeg', SIZE],
  ['a restart, a stray byte and padding', jpeg(`ffd0 07 ff ${PROGRESSIVE_FRAME}`), 'jpeg', SIZE],
  ['a segment that runs past the end', jpeg(`ffe0 ffff ${PROGRESSIVE_FRAME}`), 'jpeg', null],
  ['nothing', new Uint8Array(), 'jpeg', null],
] as const)('the size of %s', (_name, data, format, size) => {
  expect(readImageSize(data, format)).toEqual(size);
});

// 600 × 100 shrinks by min(120 / 600, 40 / 100, 1) = 0.2 to 120 × 20. At 1 × 900 the width would
// round to 0 and is held at 1.
test.each([
  [SIZE, { width: 120, height: 20 }],
  [
    { width: 60, height: 20 },
    { width: 60, height: 20 },
  ],
  [
    { width: 1, height: 900 },
    { width: 1, height: 40 },
  ],
  [null, { width: 120, height: 68 }],
])('%o fits a logo’s box as %o', (size, fitted) => {
  expect(fitInto(size, 120, 40)).toEqual(fitted);
});
