// The queue lives outside its panel: it goes on while the user is on another screen.
import { useSyncExternalStore } from 'react';
import { errorMessage } from '#kit/messages/error-text.ts';
import type { KlasorFirmasi } from '#shared/contracts/kaynak/klasor.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { newJobId } from '../../../../analiz/jobs/job-id.ts';
import { goingOnWhenLocked } from '../../../../app/api/call.ts';
import { type Reached, runYearChain } from '../aktarim/chain.ts';

export const EN_YENI = 'en-yeni';

export const firmaAdi = ({ ad }: KlasorFirmasi): string => ad ?? 'Adı okunamayan firma';
/**
 * Takes the first entry as the newest year, so it relies on yillar arriving with the latest year
 * first. An empty list gives null.
 */
export const enYeniYil = ({ yillar }: KlasorFirmasi): number | null => yillar[0]?.yil ?? null;

interface Girdi {
  firmaKey: string;
  firmaAd: string;
  yil: number | null;
  atlamaNedeni: string | null;
}

/**
 * Gives one entry per firm in the given order, including firms that cannot run, so the user sees
 * why each was left out. With choice 2023 and a firm that has only 2024 and 2022, find returns
 * undefined and the entry gets yil null with the reason for 2023.
 */
export function girdilerOf(firms: readonly KlasorFirmasi[], choice: number | typeof EN_YENI): Girdi[] {
  return firms.map((firm) => {
    const named = { firmaKey: firm.key, firmaAd: firmaAdi(firm) };
    const skipped = (atlamaNedeni: string) => ({ ...named, yil: null, atlamaNedeni });
    // Tested before the year, so a firm that lacks both is explained by its tax number.
    if (!firm.vkn)
      return skipped('Vergi numarası içerikten okunamadığı için şirketle eşleştirilemez (Bilgi bekleniyor).');
    const yil = choice === EN_YENI ? enYeniYil(firm) : firm.yillar.find((year) => year.yil === choice)?.yil;
    if (yil) return { ...named, yil, atlamaNedeni: null };
    return skipped(
      choice === EN_YENI ? 'Bu firmada okunmuş yıl verisi yok.' : `Bu firmada ${choice} yılı için veri yok.`,
    );
  });
}

export interface KuyrukSatiri extends Girdi {
  durum: 'bekliyor' | 'calisiyor' | 'bitti' | 'hata' | 'atlandi';
  adim: string;
  mesaj: string | null;
}

interface Kuyruk {
  /** Whose run it is: the next user to sign in is not shown it. */
  userId: string | null;
  calisiyor: boolean;
  durdurulacak: boolean;
  /**
   * Set only while a 'zk-hazirla' job is the latest one started; a job with another prefix clears
   * it.
   */
  aktifIsKimligi: string | null;
  satirlar: readonly KuyrukSatiri[];
}

let queue: Kuyruk = {
  userId: null,
  calisiyor: false,
  durdurulacak: false,
  aktifIsKimligi: null,
  satirlar: [],
};
const listeners = new Set<() => void>();

/**
 * Swaps in a new object instead of changing the old one: useSyncExternalStore compares snapshots
 * by identity, and a change made in place would not render.
 */
function update(changes: Partial<Kuyruk>): void {
  queue = { ...queue, ...changes };
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export const useZirveKuyrugu = (): Kuyruk => useSyncExternalStore(subscribe, () => queue);

/** The running row ends first. */
export const kuyruguDurdur = (): void => update({ durdurulacak: true });

/**
 * Handed to runYearChain, which starts its jobs through it. The id is published before the work
 * begins, so a screen can follow the job from its start.
 */
function runJob<Result>(prefix: string, work: (jobId: string) => Promise<Result>): Promise<Result> {
  const jobId = newJobId(prefix);
  update({ aktifIsKimligi: prefix === 'zk-hazirla' ? jobId : null });
  return work(jobId);
}

const waiting = (input: Girdi): KuyrukSatiri =>
  input.yil
    ? { ...input, durum: 'bekliyor', adim: 'Sırada', mesaj: null }
    : {
        ...input,
        durum: 'atlandi',
        adim: 'Atlandı',
        mesaj: input.atlamaNedeni ?? 'Bu firmada yıl verisi yok.',
      };

interface Run {
  userId: string | null;
  scanId: string;
  yeniSirketAc: boolean;
  defterTuru: BookType | null;
  warningReason: string | null;
}

export async function zirveAnalizKuyruguCalistir(
  inputs: readonly Girdi[],
  { userId, scanId, yeniSirketAc, defterTuru, warningReason }: Run,
): Promise<void> {
  // A second start during a run returns without touching the rows. No await stands between this
  // test and the update below, so two calls cannot both pass.
  if (queue.calisiyor) return;
  update({ userId, calisiyor: true, durdurulacak: false, satirlar: inputs.map(waiting) });
  try {
    await goingOnWhenLocked(() => runInTurn(inputs, { scanId, yeniSirketAc, defterTuru, warningReason }));
  } finally {
    // The rows stay in place, so the results can still be read after the run, and the finally
    // frees the queue even when the run throws.
    update({ calisiyor: false, aktifIsKimligi: null });
  }
}

async function runInTurn(
  inputs: readonly Girdi[],
  { scanId, yeniSirketAc, defterTuru, warningReason }: Omit<Run, 'userId'>,
): Promise<void> {
  for (const [index, { firmaKey, yil }] of inputs.entries()) {
    // The flag is read afresh for each row. After a stop the remaining rows are passed over and
    // keep the state that waiting gave them.
    if (!yil || queue.durdurulacak) continue;
    // Finds its row by position, which holds because satirlar was mapped one to one from the same
    // inputs.
    const show = (changes: Partial<KuyrukSatiri>) =>
      update({ satirlar: queue.satirlar.map((row, at) => (at === index ? { ...row, ...changes } : row)) });
    const reached: Reached = {};
    try {
      const onStep = (adim: string) => show({ durum: 'calisiyor', adim });
      const mesaj = await runYearChain(
        { year: { scanId, firmaKey, yil, yeniSirketAc, defterTuru }, runJob, onStep, warningReason },
        reached,
      );
      show({ durum: 'bitti', adim: reached.mizanId ? 'Tamamlandı' : 'Gelir–gider özeti hazır', mesaj });
    } catch (error) {
      // Caught per row, so one firm's failure is shown on its line and the loop goes on to the
      // next firm.
      show({ durum: 'hata', adim: 'Durdu', mesaj: errorMessage(error) || 'Bu firma işlenemedi.' });
    }
  }
}
