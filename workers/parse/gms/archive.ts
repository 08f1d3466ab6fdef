/*
 * Opens a backup archive and gives access to its tables by database, year and table name. Opening
 * reads the list of entries and indexes it twice, by lowercased name for reading and by place for
 * finding tables; an entry is unpacked only when its text or pieces are asked for. All unpacking
 * of one archive draws on a single byte allowance. `withGmsArchive` wraps the whole life of the
 * archive: it opens, lends it to a callback and closes it, and the helpers below it work on the
 * archive so lent.
 */
import { stat } from 'node:fs/promises';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { GmsYili } from '#shared/kaynak/gms/identity.ts';
import {
  GMS_SINIRLAR,
  GMS_TABLOLARI,
  gmsDosyaAdiAyristir,
  gmsXmlYedegiMi,
} from '#shared/kaynak/gms/layout.ts';
import { tablePieces } from '#shared/kaynak/gms/xml-rows.ts';
import { type ArchiveEntry, openArchive } from '../zip-archive.ts';

/** A GMS.NET backup on disk, of which only what is asked for is unpacked. */
export interface GmsArsivi {
  adlar: string[];
  /** None for a missing entry. */
  metin(name: string): Promise<string | null>;
  /** The same for a table that may be too large to hold. */
  parcalar(name: string): AsyncIterable<string> | null;
  /** The tables of a firm's database (no year) or of one of its years: their entries by table name. */
  tablolar(veritabani: string | null, yil: number | null): Map<string, string>;
  kapat(): void;
}

const refusal = (message: string) => new ZvError('DOGRULAMA', message);

/** None for a file that is no such backup, or is beyond the limits. */
export async function gmsArsivAc(
  path: string,
  limits: Record<keyof typeof GMS_SINIRLAR, number> = GMS_SINIRLAR,
): Promise<GmsArsivi | null> {
  const file = await stat(path).catch(() => null);
  const archive =
    file?.isFile() && file.size <= limits.zipBayt && (await openArchive(path, limits.girdiSayisi));
  if (!archive) return null;
  const entries = archive.entries.filter(({ unsafe }) => !unsafe);
  const adlar = entries.map(({ name }) => name);
  if (!gmsXmlYedegiMi(adlar)) {
    // The caller gets null and so has nothing to close; the archive must be closed here.
    archive.close();
    return null;
  }
  const byName = new Map(entries.map((entry) => [entry.name.toLowerCase(), entry]));
  // The firm's own tables have no year: database `ABC` gives `abc/null`, its year 2024 gives
  // `abc/2024`. Grouping and lookup must both go through this function, or they would miss each
  // other.
  const placeOf = (database: string | null, year: number | null) => `${database?.toLowerCase()}/${year}`;
  const tables = Map.groupBy(
    adlar.flatMap((name) => {
      const parts = gmsDosyaAdiAyristir(name);
      return parts ? [{ name, ...parts }] : [];
    }),
    ({ veritabani, yil }) => placeOf(veritabani, yil),
  );
  // Shared by all reads of this archive and never lowered, so an entry read twice is counted
  // twice.
  let acilanBayt = 0;
  // As a generator it does nothing until the first piece is asked for; both limits are therefore
  // checked, and their errors thrown, at that moment rather than when it is called.
  async function* unpack(entry: ArchiveEntry, mostBytes: number): AsyncGenerator<string> {
    if (entry.size > mostBytes)
      throw refusal(
        'Yedek içindeki bir tablo dosyası beklenenden çok büyük; arşiv güvenlik gereği okunmadı.',
      );
    if (acilanBayt + entry.size > limits.toplamAcilanBayt)
      throw refusal('Yedekten açılan veri toplam sınırı aştı; daha az firma-yıl seçin.');
    // Counted in full before the first chunk, by the size the archive states, even if the consumer
    // stops early.
    acilanBayt += entry.size;
    const decoder = new TextDecoder();
    try {
      // A letter of several bytes may be split between two chunks; `stream` makes the decoder keep
      // its beginning for the next one.
      for await (const chunk of await entry.stream())
        yield decoder.decode(Buffer.from(chunk), { stream: true });
    } catch {
      throw refusal(
        'Yedek içindeki bir tablo dosyası bozuk ya da parola korumalı; programdan yeni bir yedek alın.',
      );
    }
  }
  return {
    adlar,
    async metin(name) {
      const entry = byName.get(name.toLowerCase());
      if (!entry) return null;
      let text = '';
      for await (const part of unpack(entry, limits.metinBayt)) text += part;
      return text;
    },
    parcalar(name) {
      const entry = byName.get(name.toLowerCase());
      return entry ? tablePieces(unpack(entry, limits.girdiBayt)) : null;
    },
    tablolar: (veritabani, yil) =>
      new Map(tables.get(placeOf(veritabani, yil))?.map(({ tablo, name }) => [tablo, name])),
    kapat: archive.close,
  };
}

export async function withGmsArchive<Result>(
  path: string,
  read: (arsiv: GmsArsivi) => Promise<Result>,
): Promise<Result> {
  const arsiv = await gmsArsivAc(path);
  if (!arsiv)
    throw refusal(
      'Seçilen dosya GMS.NET XML yedeği olarak tanınmadı (YedekBilgiV2.xml ve tablo dosyaları bekleniyordu).',
    );
  try {
    // The `await` holds the archive open until the callback is done; pieces must be consumed
    // inside it, not returned for later.
    return await read(arsiv);
  } finally {
    arsiv.kapat();
  }
}

export const tableText = async (
  arsiv: GmsArsivi,
  veritabani: string | null,
  yil: number | null,
  table: string,
) => arsiv.metin(arsiv.tablolar(veritabani, yil).get(table) ?? '');

/** None unless the year has both its voucher tables. */
export async function voucherTables(arsiv: GmsArsivi, { veritabani, yil }: GmsYili) {
  const headers = await tableText(arsiv, veritabani, yil, GMS_TABLOLARI.fisBaslik);
  const lines = arsiv.parcalar(arsiv.tablolar(veritabani, yil).get(GMS_TABLOLARI.fisSatir) ?? '');
  // Empty header text still counts as a table, hence the comparison with null. The lines haven't
  // been unpacked yet at this point.
  return headers !== null && lines ? { headers, lines } : null;
}
