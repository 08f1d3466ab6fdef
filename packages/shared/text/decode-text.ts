import { hasTurkishLetters, hasWesternLetters, westernAsTurkish } from './western-letters.ts';

interface DecoderOptions {
  fatal?: boolean;
  ignoreBOM?: boolean;
}
/** The window and the program have it alike. */
declare const TextDecoder: new (
  encoding: string,
  options?: DecoderOptions,
) => { decode(bytes: Uint8Array): string };

/** UTF-16 is what spreadsheets write as "Unicode text"; it can only be told by its byte order mark. */
const encodingOfMark = ([first, second]: Uint8Array): string | undefined =>
  first === 0xff && second === 0xfe ? 'utf-16le' : first === 0xfe && second === 0xff ? 'utf-16be' : undefined;

/**
 * What a text tells a device, and no reader: the marks around a transmitted message, the end of a file, and how a printer
 * is to set a list (narrow, bold, lines to a page), some of it with a byte or a number of its own.
 */
const DEVICE_CODES = new RegExp(
  [
    '\\x1b[&(*][a-z]?[-+.\\d]*[A-Z]',
    '\\x1bC\\0?[^]',
    '\\x1b[-!/3AJNQRSUWaklprstwx][^]',
    '\\x1b[^]?',
    '[\\x01-\\x04\\x0e\\x0f\\x12\\x14\\x1a]',
  ].join('|'),
  'g',
);

export const withoutDeviceCodes = (text: string): string => text.replace(DEVICE_CODES, '');

/** From 0x80 on. */
const CONSOLE_SIGNS =
  'ÇüéâäàåçêëèïîıÄÅÉæÆôöòûùİÖÜø£ØŞşáíóúñÑĞğ¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ºªÊËÈ\ufffdÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµ\ufffd×ÚÛÙìÿ¯´\u00ad±\ufffd¾¶§÷¸°¨·¹³²■\u00a0';

const WINDOWS = new TextDecoder('windows-1254');
/** From 0x80 on; each byte has a sign of its own. */
const WINDOWS_SIGNS = WINDOWS.decode(Uint8Array.from({ length: 128 }, (_, index) => index + 0x80));

const asOnConsole = (windowsText: string): string =>
  windowsText.replace(/[\u0080-\uffff]/g, (sign) => CONSOLE_SIGNS.charAt(WINDOWS_SIGNS.indexOf(sign)));

/** None when the bytes aren't UTF-8. */
function asUtf8(bytes: Uint8Array, options: DecoderOptions = {}): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true, ...options }).decode(bytes);
  } catch {
    return null;
  }
}

/**
 * UTF-8 or the code page of Turkish consoles: what the programs of Windows print, how it names the files in its archives,
 * and Excel's "CSV (MS-DOS)".
 */
export const decodeConsoleText = (bytes: Uint8Array): string =>
  asUtf8(bytes, { ignoreBOM: true }) ?? asOnConsole(WINDOWS.decode(bytes));

/** Windows has no letters there, the console "ü", "ı" and "Ş". */
const ONLY_ON_CONSOLES = /[\x81\x8d\x9e]/;

/** The text of a file: UTF-8 when the bytes are that, else the Turkish code page of Windows or that of its console. */
export const decodeTextBytes = (bytes: Uint8Array): string => withoutDeviceCodes(decoded(bytes));

const countOf = (text: string, signs: RegExp): number => text.match(signs)?.length ?? 0;

/** Two neighbours of another code page may look like one sign, but of a far script: "İ" and a blank like "ݠ". */
const LATIN_SIGNS = /[\u00a1-\u017f\u2010-\u20bf]/g;

/** A single damaged sign, or one that was cut in two at the end, leaves the others as they are. */
function asDamagedUtf8(bytes: Uint8Array): string | null {
  const text = new TextDecoder('utf-8').decode(bytes);
  return countOf(text, LATIN_SIGNS) > countOf(text, /\ufffd/g) ? text : null;
}

function decoded(bytes: Uint8Array): string {
  const marked = encodingOfMark(bytes);
  if (marked) return new TextDecoder(marked).decode(bytes);
  const utf8 = asUtf8(bytes) ?? asDamagedUtf8(bytes);
  if (utf8 !== null)
    return hasWesternLetters(utf8) && !hasTurkishLetters(utf8) ? westernAsTurkish(utf8) : utf8;
  const text = WINDOWS.decode(bytes);
  return ONLY_ON_CONSOLES.test(text) ? asOnConsole(text) : text;
}
