/*
 * Keeps the scanned folders of each user in memory and finds the firm and file behind a year. A
 * scan enters through ac, which gives it an id, and later requests fetch it by that id with al,
 * under the same user. The scan object is shared, not copied: what a reading pass puts in ozetler
 * shows in the next firmsOf call, which merges the summaries into firms. firmaVeYil builds on that
 * merge and leads from a firm and year back to one file.
 */
import { randomBytes } from 'node:crypto';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { AdayDosya, DosyaOzeti } from '#shared/kaynak/klasor/dosya-ozeti.ts';
import { firmalariBirlestir, type TaramaFirmasi } from '#shared/kaynak/klasor/firmalar.ts';
import type { OkumaBilgisi } from '#shared/kaynak/kunye/degerlendirme.ts';
import type { KunyeKaydi } from '#shared/kaynak/kunye/kunye.ts';
import type { Duzeltme } from '#shared/kaynak/kunye/satirlar.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KlasorGezisi } from './find-files.ts';

/**
 * Counted per user; opening a fourth scan pushes out the oldest.
 */
const AZAMI_TARAMA = 3;

/** A folder as it was found, and what has been learnt of it since; it lives in memory only. */
export interface Tarama extends KlasorGezisi {
  scanId: string;
  userId: string;
  kok: string;
  programKoku: string | null;
  klasorAdi: string;
  secilenKlasorAdi: string;
  kokNotu: string | null;
  yedekDosyalari: AdayDosya[];
  /** By file; one without a summary waits to be read. */
  ozetler: Map<string, DosyaOzeti>;
  onbellektenGelen: number;
  /** There once the firms' information files were read. */
  kunyeler?: OkumaBilgisi & { kayitlar: KunyeKaydi[] };
  /** What the user typed, by row. */
  duzeltmeler: Map<string, Duzeltme>;
}

/**
 * The user's id is the key, so finding a scan takes both its id and its owner.
 */
export class TaramaDeposu {
  readonly #scansOfUser = new Map<string, Tarama[]>();

  /**
   * Gives the scan a random id of 24 hexadecimal characters and an empty set of corrections, and
   * puts it before the user's earlier ones.
   */
  ac(found: Omit<Tarama, 'scanId' | 'duzeltmeler'>): Tarama {
    const scan = { ...found, scanId: randomBytes(12).toString('hex'), duzeltmeler: new Map() };
    this.#scansOfUser.set(
      scan.userId,
      [scan, ...(this.#scansOfUser.get(scan.userId) ?? [])].slice(0, AZAMI_TARAMA),
    );
    return scan;
  }

  /**
   * Searches the caller's own scans alone. Another user's id, an outdated one and a made-up one
   * therefore end in the same message.
   */
  al(scanId: string, ctx: Pick<HandlerContext, 'requireUser'>): Tarama {
    const scan = this.#scansOfUser.get(ctx.requireUser().id)?.find((own) => own.scanId === scanId);
    if (!scan)
      throw new ZvError(
        'DOGRULAMA',
        'Klasör taraması oturumunun süresi doldu. Zirve klasörünü yeniden seçin.',
      );
    return scan;
  }
}

/**
 * Merged anew on each call, so the firms reflect what has been read so far. Files without a
 * summary add nothing.
 */
export const firmsOf = ({ dosyalar, ozetler }: Tarama): TaramaFirmasi[] =>
  firmalariBirlestir(dosyalar.flatMap(({ id }) => ozetler.get(id) ?? []));

/**
 * Raises BULUNAMADI at the step that fails: the firm, the year or the file. The merged year holds
 * just a file id, which is turned back into the scan's file here.
 */
export function firmaVeYil(
  scan: Tarama,
  firmaKey: string | undefined,
  yil: number,
): { firma: TaramaFirmasi; dosya: AdayDosya } {
  const firma = firmsOf(scan).find(({ key }) => key === firmaKey);
  if (!firma) throw new ZvError('BULUNAMADI', 'Firma listede bulunamadı; klasörü yeniden tarayın.');
  const year = firma.yillar.find((read) => read.yil === yil);
  if (!year) throw new ZvError('BULUNAMADI', `Bu firmanın ${yil} yılı için okunmuş veri bulunamadı.`);
  const dosya = scan.dosyalar.find(({ id }) => id === year.dosyaId);
  if (!dosya)
    throw new ZvError('BULUNAMADI', 'Yıl verisinin dosyası taramada bulunamadı; klasörü yeniden tarayın.');
  return { firma, dosya };
}

/** A folder is no saved source, and belongs to no company. */
export function auditFolderRead(ctx: HandlerContext, sureMs: number, facts: Record<string, unknown>): void {
  // Recorded under the sources' table without a source's id; facts come last and can replace the
  // fields before them.
  ctx.audit({
    entityTable: 'data_sources',
    after: { kaynak: 'kaydedilmemiş bağlantı', okunanSatir: {}, sureMs, ...facts },
  });
}

/**
 * Expects a start taken from performance.now(), not from Date. That clock isn't moved by changes
 * to the system time.
 */
export const elapsedSince = (started: number): number => Math.round(performance.now() - started);
