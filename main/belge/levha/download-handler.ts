/*
 * Takes PDF plates from a user's downloads into that user's table in memory. A download is first
 * accepted or cancelled on what was announced about it; an accepted one is saved to a temporary
 * file and, once it ends, joins a queue where its real content is checked, read and added.
 * Refusals at either stage go to the same record with a reason, and the temporary file is removed
 * after processing, whatever the outcome.
 */
import { createHash, randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { open, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Download } from '#shell/types.ts';
import { removePath } from '../../files/held-files.ts';
import { sniffFile } from '../../files/sniff.ts';
import type { Router } from '../../router/router.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { type IndirmeKarari, indirmeKarari, LEVHA_OTURUM_SINIRLAR } from './download-rules.ts';
import { levhaOturumunaEkle, levhaOturumuSayisi, levhaTablodaMi } from './plate-tables.ts';
import { type LevhaOkuyucu, prepareLevhaFile } from './read-plate.ts';
import type { LevhaOturumKaydi } from './window-record.ts';

const LONGEST_NAME = 120;
const SIGNATURE_BYTES = 16;

/** Servers name their files as they like: no folders, no characters that can't be seen. */
const cleanName = (name: string): string | null =>
  (name.split(/[\\/]/).at(-1) ?? '')
    .replace(/\p{C}/gu, '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, LONGEST_NAME) || null;

/**
 * Reads only the head, so a file's kind is known before its size matters. `subarray` drops the
 * unused zeros: a 5-byte file gives 5 bytes, an empty one none.
 */
async function firstBytes(path: string): Promise<Uint8Array> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(SIGNATURE_BYTES), 0, SIGNATURE_BYTES, 0);
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}

interface IsleyiciOptions {
  router: Router;
  userId: string;
  /** Of the user's table. */
  anahtar: string;
  /**
   * Supplies the extra permission for a decision and receives the refusals.
   */
  kayit: LevhaOturumKaydi;
  /** Holds a download from its end until it is read. */
  klasor: string;
  okuyucu: LevhaOkuyucu;
  logger: Pick<Logger, 'warn'>;
  clock?: () => Date;
}

/** Takes the plates among a user's downloads into his table, one after the other. */
export class LevhaIndirmeIsleyici {
  readonly #options: IsleyiciOptions;
  readonly #clock: () => Date;
  /**
   * Tail of the promise chain. Each link catches its own error, so one failed download doesn't
   * keep the next from running.
   */
  #kuyruk: Promise<void> = Promise.resolve();

  constructor(options: IsleyiciOptions) {
    this.#options = options;
    this.#clock = options.clock ?? (() => new Date());
  }

  /**
   * Acceptance here is provisional: #ekle can still refuse the file after it has arrived.
   */
  indirmeyiKarsila(download: Download): IndirmeKarari {
    const { kayit, klasor, logger } = this.#options;
    const fileName = cleanName(download.fileName);
    // Judged with the announced name; the cleaned one serves the record and the table.
    const decision = indirmeKarari(download, kayit.ekIzin());
    if (!decision.kabul) {
      download.cancel();
      this.#reddet(fileName, decision.neden, decision.alan);
      return decision;
    }
    mkdirSync(klasor, { recursive: true });
    // A random name keeps the server's name out of the path and stops downloads of the same name
    // from overwriting each other.
    const path = join(klasor, `${randomUUID()}.pdf`);
    download.saveTo(path);
    download.onDone((result) => {
      // Files are handled in the order they end, one at a time. #ekle awaits between its duplicate
      // and count checks and the adding, so two copies running side by side could both pass.
      this.#kuyruk = this.#kuyruk
        .then(() => this.#isle(path, fileName, result === 'tamam'))
        .catch((error) => logger.warn('Levha indirmesi işlenemedi.', error));
    });
    return decision;
  }

  /** Waits until every download that has ended is in the table or refused. */
  bekle(): Promise<void> {
    return this.#kuyruk;
  }

  /**
   * Interrupted downloads pass through here too, so that their partial file is removed.
   */
  async #isle(path: string, fileName: string | null, complete: boolean): Promise<void> {
    try {
      const reason = complete
        ? await this.#ekle(path, fileName)
        : 'İndirme tamamlanmadan kesildiği için levha alınmadı.';
      if (reason) this.#reddet(fileName, reason);
    } catch (error) {
      this.#options.logger.warn('Levha dosyası okunamadı.', error);
      this.#reddet(fileName, 'Dosya okunamadı; levha tabloya eklenmedi.');
    } finally {
      await removePath(path);
    }
  }

  /** Adds the file to the table or tells why not. */
  async #ekle(path: string, fileName: string | null): Promise<string | null> {
    const { router, userId, anahtar, okuyucu } = this.#options;
    const { maxPdfBayt, maxLevha } = LEVHA_OTURUM_SINIRLAR;
    if (sniffFile(await firstBytes(path))?.kind !== 'pdf')
      return 'Dosyanın içeriği PDF değil (sunucu PDF dese de imza tutmadı); alınmadı.';
    // The announced size may have been wrong: such a file is not read into memory.
    if ((await stat(path)).size > maxPdfBayt.value)
      return 'Dosya vergi levhası olamayacak kadar büyük (15 MB üstü); alınmadı.';
    // Only now is the whole file loaded; the hash and both table checks then come before
    // prepareLevhaFile, so a duplicate isn't read again.
    const bytes = await readFile(path);
    const sha256 = createHash('sha256').update(bytes).digest('hex');
    if (levhaTablodaMi(router, anahtar, sha256)) return 'Bu levha zaten eklenmişti; ikinci kez eklenmedi.';
    // Counts waiting plates only, so confirming some makes room, whereas the duplicate check above
    // also covers written ones.
    if (levhaOturumuSayisi(router, anahtar) >= maxLevha.value)
      return 'Tabloda en çok levha sayısına ulaşıldı; önce onaylayın ya da tabloyu temizleyin.';
    // A returned `failure` doesn't refuse the plate; it is stored along with it.
    const { text, ocrUsed, notes, failure } = await prepareLevhaFile(path, okuyucu);
    const plate = { fileName: fileName ?? 'vergi-levhasi.pdf', text, ocrUsed, notes, failure };
    const time = this.#clock().getTime();
    // No path is passed because the temporary file is about to go; `tampon` holds the bytes that
    // confirmation will store.
    levhaOturumunaEkle(router, anahtar, userId, { ...plate, tampon: bytes, sha256 }, time);
    return null;
  }

  #reddet(dosyaAdi: string | null, neden: string, alan: string | null = null): void {
    const { kayit, userId } = this.#options;
    kayit.reddet(userId, { dosyaAdi, alan, neden, zaman: this.#clock().toISOString() });
  }
}
