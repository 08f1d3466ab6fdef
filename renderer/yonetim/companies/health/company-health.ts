/*
 * Turns the health rows of companies into what the list shows: the filtered rows, a summary in
 * sentences, and the text, tone and source labels of a single row. The functions are pure and
 * share no state, so the screen can call them at each render. The filter and the summary both tell
 * archived companies by the status 'arsiv'; any other status counts as in use.
 */
import type { Tone } from '#kit/page/tones.ts';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import { formatInteger } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';

export const ARSIV_SUZGECLERI = ['aktif', 'arsiv', 'tumu'] as const;
/**
 * The type follows from the array, so a new filter value also demands a label in the record below.
 */
export type ArsivSuzgeci = (typeof ARSIV_SUZGECLERI)[number];

export const ARSIV_SUZGEC_ADLARI: Readonly<Record<ArsivSuzgeci, string>> = {
  aktif: 'Kullanımdakiler',
  arsiv: 'Arşivdekiler',
  tumu: 'Tümü',
};

/** A hand-written address may name a filter that there is not. */
export const arsivSuzgeciGecerli = (value: unknown): value is ArsivSuzgeci =>
  ARSIV_SUZGECLERI.some((known) => known === value);

export function suzSirketler(
  satirlar: readonly SirketSagligi[],
  suzgec: ArsivSuzgeci,
  ara: string,
): SirketSagligi[] {
  // Both sides go through the same folding, otherwise letters such as 'Ç' and 'c' would not meet.
  const sought = normalizeForSearch(ara.trim());
  // Two yes/no answers are compared: 'arsiv' keeps the archived rows, 'aktif' keeps all the
  // others, and 'tumu' skips the test. Code, name and tax number are searched as one text, with a
  // missing number as empty text, and an empty search keeps each row that passes the archive test.
  return satirlar.filter(
    ({ status, code, name, taxNo }) =>
      (suzgec === 'tumu' || (status === 'arsiv') === (suzgec === 'arsiv')) &&
      normalizeForSearch([code, name, taxNo ?? ''].join(' ')).includes(sought),
  );
}

interface SirketlerOzeti {
  headline: string;
  attention: string[];
  next: string[];
}

/** What the list says as a whole; archived companies don't count. */
export function sirketlerOzeti(sirketler: readonly SirketSagligi[], arsivdekiSayisi: number): SirketlerOzeti {
  const live = sirketler.filter(({ status }) => status !== 'arsiv');
  // Without live companies the counts below would all be zero, so the reader gets a way to begin
  // instead. The archive count decides whether that is bringing a company back or adding the first
  // one.
  if (!live.length)
    return arsivdekiSayisi
      ? {
          headline: `Etkin şirket yok; ${formatInteger(arsivdekiSayisi)} şirket arşivde.`,
          attention: [],
          next: [
            'Arşivdeki bir şirketi geri almak için Arşivdekiler süzgecini seçin ya da Yeni şirket ekleyin.',
          ],
        }
      : {
          headline: 'Henüz şirket yok.',
          attention: [],
          next: ['Yeni şirket ekleyin ya da Kaynaklar sayfasından bir muhasebe programından aktarın.'],
        };

  // Counts companies, not cells: one company with three stale cells adds 1.
  const counted = (fits: (sirket: SirketSagligi) => boolean) => live.filter(fits).length;
  const stale = counted(({ bayatHucre }) => bayatHucre > 0);
  const missing = counted(({ eksikHucre }) => eksikHucre > 0);
  const periodless = counted(({ donemler }) => !donemler.length);
  const periods = live.reduce((total, { donemler }) => total + donemler.length, 0);
  // Adds up periods, unlike the counts above. Companies with 2 of 3 and 1 of 1 periods ready read
  // as 4 periods, 3 of them ready.
  const ready = live.reduce((total, { hazirDonem }) => total + hazirDonem, 0);
  // Drops the sentences whose count is zero and keeps the others in the order in which they are
  // written.
  const said = (items: readonly (readonly [count: number, text: string])[]) =>
    items.filter(([count]) => count > 0).map(([, text]) => text);
  // The steps start with the missing periods, while the attention list below ends with them; the
  // order of each list is its own.
  const next = said([
    [periodless, 'Dönemi olmayan şirketlerin kartından dönem ekleyin.'],
    [missing, 'Eksik verileri Veri Sağlığı sayfasından görüp Belge yükle ya da Kaynaklar ile tamamlayın.'],
    [stale, 'Eski analizleri Veri Sağlığı sayfasından yenileyin.'],
  ]);
  return {
    headline: `${formatInteger(live.length)} şirket listeleniyor; ${formatInteger(periods)} dönemden ${formatInteger(ready)} tanesi hazır.`,
    attention: said([
      [stale, `${formatInteger(stale)} şirkette analiz, daha yeni bir mizana göre eski kalmış.`],
      [
        missing,
        `${formatInteger(missing)} şirkette zorunlu verisi (mizan, analiz ya da defter kaydı) eksik dönem var.`,
      ],
      [periodless, `${formatInteger(periodless)} şirketin hiç dönemi yok; veri yüklenemez.`],
    ]),
    next: next.length
      ? next
      : ['Şu an bekleyen bir iş yok; yeni veri geldikçe analizler kendiliğinden yenilenir.'],
  };
}

export function saglikHucresi({ donemler, hazirDonem, bayatHucre, eksikHucre }: SirketSagligi): {
  metin: string;
  ton: Tone;
} {
  // This has to come first: with no periods and no stale or missing cells, the last return would
  // read '0/0' in the success tone.
  if (!donemler.length) return { metin: 'Dönem yok', ton: 'neutral' };
  // Takes both conditions. A company with no ready period but no missing cell goes on to '0/2
  // dönem hazır' as a warning.
  if (eksikHucre && !hazirDonem) return { metin: 'Hazır dönem yok', ton: 'danger' };
  // The text tells readiness only, and the tone also tells staleness: 2 of 2 ready with one stale
  // cell reads '2/2 dönem hazır' as a warning.
  return {
    metin: `${hazirDonem}/${donemler.length} dönem hazır`,
    ton: bayatHucre || hazirDonem < donemler.length ? 'warning' : 'success',
  };
}

/**
 * Keyed by the program code; a program that isn't listed goes by its own programAdi.
 */
const SHORT_PROGRAM_NAMES: Readonly<Record<string, string>> = {
  gms: 'GMS',
  zirve: 'Zirve',
  genel_sql: 'SQL Server',
};

/** The programs from which the company's data comes, each once. */
export const kaynakRozetleri = ({ kaynaklar }: SirketSagligi): string[] => [
  ...new Set(
    kaynaklar.map(({ program, programAdi }) => `kaynak: ${SHORT_PROGRAM_NAMES[program] ?? programAdi}`),
  ),
];
