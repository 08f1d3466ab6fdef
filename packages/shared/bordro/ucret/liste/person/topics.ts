// What the columns of a staff list tell of its people: their headings name it, or the days below them.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';

/** Headings below which a code, a yes or a part of a text says it, too. */
const TOPICS = {
  document: /^belge( tur)?( kod\w*)?$|^belge tur no$/,
  pension:
    /^(emekli|sgdp|emekli sgdp|emekli normal|emeklilik( durum)?|emekli(lik)? (tarih|maas|aylig\w*))( (e h|evet hayir))?$/,
  insurance: /^(sgk |sosyal guvenlik |sigorta(lilik|li)? )(statu|tur|durum|kolu)$|^statu$/,
  pay: /^(ucret|maas|ucret odeme) (tur|birim|esas[i]?|periyo[dt]u?)$|^(net brut|brut net|n b|b n)$/,
  active: /^(aktif( pasif)?|(calisma )?durum|(halen |hala )?calisiyor( mu)?)$/,
  currency: /^((ucret|maas) )?(para (birim|tur)|doviz( tur)?|pb)$/,
  exit: /^(?!.*\bgiris\b).*\b(cikis|ayrilis|ayrilma|fesih)\b(?!.*\b(neden|kod|sebep|saat|aciklama))/,
  hire: /^((ise|isyeri|sigorta) )?(giris|baslama|baslangic)( tarih)?$/,
  rehire: /^(tekrar|yeniden|ikinci|2) (ise )?(giris|baslama)( tarih)?$/,
  month: /^((bordro|ucret|tahakkuk|hizmet|ait oldugu) )?(ay|donem|yil ay|ay yil)$/,
  year: /^((bordro|ucret|tahakkuk|hizmet|ait oldugu) )?yil$/,
} satisfies Record<string, RegExp>;
export type Topic = keyof typeof TOPICS;
/** Below them stand days. */
export const DAYS: readonly (Topic | undefined)[] = ['hire', 'rehire', 'exit'];

/** However a list shortens them: "Giriş Tar.", "İşe Alım", "Son İş Günü". Only above dates, and only where no surer heading is. */
export const DAYS_NAMED = {
  hire: /\b(giris\w*|gir|grs|isbasi|alim\w*|alin\w*|start|hire|g tar\w*)\b|^((ise?|calisma\w*|sgk|sigorta|sezon|istihdam) )*(basla\w*|bas|basi)( tar\w*)?$/,
  exit: /\b(cikis\w*|cik|cks|cikar\w*|ayril\w*|ayr|istifa|fesih|vefat|son (calisma |is )?gun\w*|end|c tar\w*)\b|^((is|calisma\w*|sgk|sigorta|sezon|istihdam) )*(bitis\w*|sonu)( tar\w*)?$/,
};
const OTHER_DAY =
  /\b(izi?n\w*|rapor\w*|asker\w*|deneme|zam\w*|artis|dogum|egitim|belge|vize|sozlesme\w*|gorev\w*|proje|kurs|ilan|onay|bildir\w*|police|kredi|sube\w*|birim\w*|bolum\w*|departman\w*|pozisyon\w*|unvan\w*|kadro\w*|nakil)\b/;

const isDay = (cell: Cell): boolean => readDate(cell) !== null;

const FIRST_SERIAL = 20_000;
const LAST_SERIAL = 70_000;
const MS_OF_DAY = 86_400_000;
/** A workbook's day without its format is the number of days since the end of 1899. */
function dayOfSerial(cell: Cell): Cell {
  const serial = typeof cell === 'string' && /^\d{5}$/.test(cell) ? Number(cell) : cell;
  if (typeof serial !== 'number' || serial < FIRST_SERIAL || serial > LAST_SERIAL) return cell;
  return new Date(Date.UTC(1899, 11, 30) + Math.floor(serial) * MS_OF_DAY).toISOString().slice(0, 10);
}

/** The columns of a list as its people are read. */
export interface PersonColumns {
  titles: readonly Cell[];
  /** The titles in plain words. */
  headings: readonly string[];
  topics: readonly (Topic | undefined)[];
  /** Names, and what a list tells of somebody's family. */
  skipped: ReadonlySet<number>;
  /** Those without a topic from which something was read. */
  said: Set<number>;
  period: string;
}

export const topicsOf = (
  titles: readonly Cell[],
  headings: readonly string[],
  rows: readonly Row[],
): PersonColumns['topics'] =>
  daysNamed(
    titles,
    rows,
    headings.map((heading) => (Object.keys(TOPICS) as Topic[]).find((topic) => TOPICS[topic].test(heading))),
  );

export function cellOf({ topics }: PersonColumns, row: Row, topic: Topic): Cell {
  const cell = row[topics.indexOf(topic)] ?? null;
  return DAYS.includes(topic) ? dayOfSerial(cell) : cell;
}

/** The columns of dates whose headings name the day when somebody came or went. */
function daysNamed(titles: readonly Cell[], rows: readonly Row[], topics: readonly (Topic | undefined)[]) {
  const found = [...topics];
  for (const topic of ['hire', 'exit'] as const) {
    if (topics.includes(topic)) continue;
    const column = titles.findIndex((title, at) => {
      const name = normalizeImportText(title);
      const cells = rows.map((row) => row[at] ?? null).filter((cell) => cellText(cell));
      const isNamed = !found[at] && DAYS_NAMED[topic].test(name) && !OTHER_DAY.test(name);
      // Amounts look like a workbook's days, but not below "Çık. Tar."
      const areDays = cells.some(isDay) || /\btar(ih\w*)?\b/.test(name) ? cells.map(dayOfSerial) : cells;
      return isNamed && areDays.filter(isDay).length * 2 > cells.length;
    });
    if (column >= 0) found[column] = topic;
  }
  return found;
}
