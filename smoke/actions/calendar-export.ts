/*
 * Exports a calendar through the window and judges its text. aktar clears matching files, presses
 * the button, waits for the result message and reads what was written; the metin it returns is a
 * text for denetle. denetle touches neither page nor disk, so a text from elsewhere does as well.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';

const LONGEST_LINE = 75;

/** Presses the calendar export of the shown screen and reads the file that it wrote. */
export async function aktar({ stage: { window, dataDir } }: Scene, prefix: string) {
  const folder = join(dataDir, 'smoke-cikti');
  const exported = () =>
    readdirSync(folder).filter((name) => name.startsWith(prefix) && name.endsWith('.ics'));
  // Listing a folder that doesn't exist throws, so it is made before exported is first called.
  mkdirSync(folder, { recursive: true });
  // A file of an earlier export must not pass for this one.
  for (const name of exported()) rmSync(join(folder, name));
  await waitUntil(
    window,
    `(() => {
      const button = document.querySelector('[data-testid="ics-aktar-dugme"]:not(:disabled)');
      button?.click();
      return button !== null;
    })()`,
  );
  const sonucGeldi = await waitUntil(window, `document.querySelector('[data-testid="ics-sonuc"]') !== null`);
  // Without a file metin is empty, for which denetle gives zero events and dengeli false.
  const dosya = exported()[0] ?? null;
  return {
    sonucGeldi,
    dosya,
    metin: dosya ? readFileSync(join(folder, dosya), 'utf8') : '',
    kutu: await window.run<string>(`document.querySelector('[data-testid="ics-sonuc"]')?.innerText ?? ''`),
  };
}

/** What RFC 5545 asks of a calendar file, and what the file holds. */
export function denetle(text: string) {
  const physical = text.split('\r\n');
  const endsWithLine = physical.at(-1) === '';
  // A closing line break leaves an empty last piece, which would hide END:VCALENDAR from the
  // comparison below.
  if (endsWithLine) physical.pop();
  // A line break and a space continue the line before, so a folded UID is read whole here; the
  // length limit needs the physical lines.
  const unfolded = text.replaceAll('\r\n ', '').split('\r\n');
  const count = (lines: readonly string[], pattern: RegExp) =>
    lines.filter((line) => pattern.test(line)).length;
  const etkinlik = count(physical, /^BEGIN:VEVENT$/);
  const uidler = unfolded.flatMap((line) => (line.startsWith('UID:') ? [line.slice('UID:'.length)] : []));
  // Two events that both have the UID a give two entries but a set of one, so uidBenzersiz is
  // false.
  return {
    etkinlik,
    dengeli:
      etkinlik === count(physical, /^END:VEVENT$/) &&
      physical[0] === 'BEGIN:VCALENDAR' &&
      physical.at(-1) === 'END:VCALENDAR',
    crlf: endsWithLine && !/(?<!\r)\n/.test(text),
    satirSiniri: physical.every((line) => Buffer.byteLength(line) <= LONGEST_LINE),
    uidBenzersiz: uidler.length === etkinlik && new Set(uidler).size === etkinlik,
    damgaVeTarih:
      count(unfolded, /^DTSTAMP:\d{8}T\d{6}Z$/) === etkinlik &&
      count(unfolded, /^DTSTART;VALUE=DATE:\d{8}$/) === etkinlik,
    alarm: count(unfolded, /^BEGIN:VALARM$/),
    uidler,
  };
}
