/*
 * Checks the calendar text octet by octet where importers are strict: folding of long lines,
 * escaping, the exclusive end day and the reminder.
 */
import { expect, test } from 'vitest';
import { buildIcs, icsSatirKatla } from './ics.ts';

// Each “ğ” takes two octets, so 37 fill 74 and another would make 76. Later pieces count their
// leading space: 1 + 74 = 75, then 1 + 12 = 13.
test.each([
  ['a'.repeat(75), [75]],
  ['a'.repeat(76), [75, 2]],
  ['ğ'.repeat(80), [74, 75, 13]],
  [`${'a'.repeat(72)}😀`, [72, 5]],
])('a line is folded between characters, within 75 octets', (line, octets) => {
  const folded = icsSatirKatla(line);
  expect(folded.split('\r\n').map((piece) => Buffer.byteLength(piece))).toEqual(octets);
  expect(folded.replaceAll('\r\n ', '')).toBe(line);
});

test('an event lasts its day, is written once, and its texts cannot open lines of their own', () => {
  const event = { anahtar: 'a', tarih: '2025-12-31', baslik: 'KDV; 1,2 \\', aciklama: 'bir\r\nEND:VEVENT' };
  const options = { takvimAdi: 'T', damga: '2025-12-01T09:08:07.006Z', hatirlatmaMetni: null };
  const lines = buildIcs([event, event], { ...options, hatirlatmaGun: 3 }).split('\r\n');
  // The seven calendar header lines are skipped; the empty last piece proves the closing line
  // break.
  expect(lines.slice(7)).toEqual([
    'BEGIN:VEVENT',
    'UID:a@zevra',
    'DTSTAMP:20251201T090807Z',
    'DTSTART;VALUE=DATE:20251231',
    'DTEND;VALUE=DATE:20260101',
    'SUMMARY:KDV\\; 1\\,2 \\\\',
    'DESCRIPTION:bir\\nEND:VEVENT',
    'STATUS:CONFIRMED',
    'TRANSP:TRANSPARENT',
    'BEGIN:VALARM',
    'ACTION:DISPLAY',
    'DESCRIPTION:KDV\\; 1\\,2 \\\\',
    'TRIGGER:-P3D',
    'END:VALARM',
    'END:VEVENT',
    'END:VCALENDAR',
    '',
  ]);
  expect(buildIcs([event], { ...options, hatirlatmaGun: null })).not.toContain('VALARM');
});
