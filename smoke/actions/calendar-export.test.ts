/*
 * Runs denetle over one generated calendar, first whole and then damaged in one way per row, and
 * expects just the flag for that damage to fall.
 */
import { expect, test } from 'vitest';
import { buildIcs } from '#shared/takvim/vergi/ics.ts';
import { denetle } from './calendar-export.ts';

/**
 * The repeated text is 140 characters but 260 bytes in UTF-8, so it can't keep the line limit
 * unless it is folded.
 */
const FILE = buildIcs(
  [
    { anahtar: 'a', tarih: '2025-06-30', baslik: 'KDV', aciklama: 'ığüşöç '.repeat(20) },
    { anahtar: 'b', tarih: '2025-07-28', baslik: 'Muhtasar', aciklama: null },
  ],
  { takvimAdi: 'Takvim', damga: '2025-06-01T08:00:00.000Z', hatirlatmaGun: 3, hatirlatmaMetni: null },
);
const GOOD = { dengeli: true, crlf: true, satirSiniri: true, uidBenzersiz: true, damgaVeTarih: true };

test.each([
  ['as it is written', FILE, {}],
  ['no last line end', FILE.slice(0, -2), { crlf: false }],
  ['a lone line feed', FILE.replace('\r\nPRODID', '\nPRODID'), { crlf: false }],
  ['a line that is not folded', FILE.replaceAll('\r\n ', ''), { satirSiniri: false }],
  ['the same event twice', FILE.replace('UID:b', 'UID:a'), { uidBenzersiz: false }],
  ['a start with a time', FILE.replace(';VALUE=DATE:20250630', ':20250630'), { damgaVeTarih: false }],
  ['a lost end', FILE.replace('END:VEVENT\r\n', ''), { dengeli: false }],
])('a calendar file with %s', (_, text, faults) => {
  // No row touches BEGIN:VEVENT, so both events still count.
  expect(denetle(text)).toMatchObject({ ...GOOD, ...faults, etkinlik: 2, alarm: 2 });
});
