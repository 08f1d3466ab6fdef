// iCalendar (RFC 5545): every due date is a floating all-day event.
import { addDays, isValidIsoDate } from '../../dates/iso-date.ts';

export const ICS_HATIRLATMA_GUN_SECENEKLERI = [1, 2, 3, 5, 7] as const;
export const ICS_VARSAYILAN_HATIRLATMA_GUN = 3;

export interface IcsEtkinligi {
  /** Unique in its list and the same in every export, so that a second import updates the event. */
  anahtar: string;
  tarih: string;
  baslik: string;
  aciklama: string | null;
}

export interface IcsSecenekleri {
  takvimAdi: string;
  /**
   * An ISO time in UTC: only its first 19 characters are kept and a “Z” is added, so any other
   * offset would be lost.
   */
  damga: string;
  /**
   * Whole days before the event; null leaves the alarm out.
   */
  hatirlatmaGun: number | null;
  /**
   * Null makes the reminder show the event's title.
   */
  hatirlatmaMetni: string | null;
}

const LINE_OCTETS = 75;

export const icsTarihGecerliMi = isValidIsoDate;

function octetsOf(character: string): number {
  const point = character.codePointAt(0) ?? 0;
  if (point < 0x80) return 1;
  if (point < 0x800) return 2;
  return point < 0x10000 ? 3 : 4;
}

/**
 * Iterates by code point, so a surrogate pair is never cut in two.
 */
export function icsSatirKatla(line: string): string {
  let folded = '';
  let used = 0;
  for (const character of line) {
    const octets = octetsOf(character);
    if (used + octets > LINE_OCTETS) {
      folded += '\r\n ';
      // The space that opens a continuation line counts towards its 75 octets.
      used = 1;
    }
    folded += character;
    used += octets;
  }
  return folded;
}

/**
 * Line breaks are replaced last: done first, the backslash of their “\n” would itself be doubled.
 */
const escaped = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\r\n|[\r\n]/g, '\\n');
const digits = (text: string) => text.replace(/[-:]/g, '');

/**
 * The end day is exclusive in iCalendar, so an event of 31 December ends on 1 January. An invalid
 * date throws, which stops the whole export.
 */
function eventLines({ anahtar, tarih, baslik, aciklama }: IcsEtkinligi, options: IcsSecenekleri): string[] {
  if (!icsTarihGecerliMi(tarih)) throw new Error(`Geçersiz tarih: ${tarih}`);
  const { damga, hatirlatmaGun, hatirlatmaMetni } = options;
  const alarm = [
    'BEGIN:VALARM',
    'ACTION:DISPLAY',
    `DESCRIPTION:${escaped(hatirlatmaMetni ?? baslik)}`,
    `TRIGGER:-P${hatirlatmaGun}D`,
    'END:VALARM',
  ];
  return [
    'BEGIN:VEVENT',
    `UID:${encodeURIComponent(anahtar)}@zevra`,
    `DTSTAMP:${digits(damga.slice(0, 19))}Z`,
    `DTSTART;VALUE=DATE:${digits(tarih)}`,
    `DTEND;VALUE=DATE:${digits(addDays(tarih, 1))}`,
    `SUMMARY:${escaped(baslik)}`,
    ...(aciklama ? [`DESCRIPTION:${escaped(aciklama)}`] : []),
    'STATUS:CONFIRMED',
    'TRANSP:TRANSPARENT',
    ...(hatirlatmaGun === null ? [] : alarm),
    'END:VEVENT',
  ];
}

export function buildIcs(events: readonly IcsEtkinligi[], options: IcsSecenekleri): string {
  // Of events with the same key only the first is kept, since the key becomes the UID; the order
  // of first appearance stays.
  const firsts = [...Map.groupBy(events, ({ anahtar }) => anahtar).values()].flatMap((same) =>
    same.slice(0, 1),
  );
  return [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Zevra//Takvim//TR',
    'CALSCALE:GREGORIAN',
    'METHOD:PUBLISH',
    `X-WR-CALNAME:${escaped(options.takvimAdi)}`,
    'X-WR-TIMEZONE:Europe/Istanbul',
    ...firsts.flatMap((event) => eventLines(event, options)),
    'END:VCALENDAR',
  ]
    .map((line) => `${icsSatirKatla(line)}\r\n`)
    .join('');
}
