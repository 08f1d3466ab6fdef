/*
 * Downloads one law at a user's request and writes it to the store. The reading runs in the
 * handler's prepare step through kaynaktanAl, and its result reaches metniYaz, which saves the
 * version, notes the state of the source, records the audit entry and words the outcome.
 * kaynaktanAl knows nothing of laws, so other downloads can wrap their own reading in it.
 */
import { mevzuatBelgeIndir } from '#shared/contracts/mevzuat/belge-indir.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { KaynakKodu } from '#shared/mevzuat/kaynak/kaynaklar.ts';
import { formatInteger } from '#shared/text/display.ts';
import { withTransaction } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { kaydetMevzuatSurumu, type MevzuatYazimSonucu } from '../../db/stores/mevzuat/depo/write-text.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { type IndirilenMevzuat, indirMevzuatMetni } from '../kaynak/legislation.ts';
import { yazKaynakDurumu } from '../kaynak/source-states.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { mevzuatKaydi } from './records.ts';

export function registerBelgeIndirHandler(router: Router, runtime: MevzuatRuntime): void {
  router.handle(mevzuatBelgeIndir, (_input, ctx, text: IndirilenMevzuat) => metniYaz(text, ctx), {
    // The source code given here must be the one metniYaz uses, so that a failure and a later
    // success are noted for the same source.
    prepare: (input) =>
      kaynaktanAl(runtime, 'mevzuat-gov', () => indirMevzuatMetni(runtime.istemci, input, runtime.worker)),
  });
}

/** Reads a source for a user. That it failed is noted at once: the operation itself writes nothing then. */
export async function kaynaktanAl<Result>(
  { deps, hataMetni }: Pick<MevzuatRuntime, 'deps' | 'hataMetni'>,
  kaynak: KaynakKodu,
  read: () => Promise<Result>,
): Promise<Result> {
  try {
    // The await keeps a rejected reading inside this try. Returning the bare promise would carry
    // the failure past the catch, and nothing would be noted.
    return await read();
  } catch (error) {
    const ileti = hataMetni(error);
    const { database, yonetim } = deps;
    const at = yonetim.clock().toISOString();
    // This transaction is finished before the throw below, so the note does not depend on the
    // operation that fails.
    withTransaction(database, () =>
      yazKaynakDurumu(systemContext(database.db, at), kaynak, { at, ok: false, ileti }),
    );
    throw new ZvError('DOGRULAMA', ileti);
  }
}

function metniYaz(text: IndirilenMevzuat, ctx: HandlerContext) {
  const { parsed, indirmeUrl, resmiUrl } = text;
  const written = kaydetMevzuatSurumu(
    ctx.repo,
    mevzuatKaydi({ ...text, kaynakTuru: 'mevzuat-gov', kaynakUrl: indirmeUrl, erisimTarihi: ctx.now }),
    'Mevzuat Bilgi Sistemi’nden indirildi',
  );
  // Noted for an unchanged text too: the state tells whether the source could be read, not whether
  // the store gained a version.
  yazKaynakDurumu(ctx.repo, 'mevzuat-gov', { at: ctx.now, ok: true, ileti: null });
  const { sonuc, belgeId, surumNo, maddeSayisi } = written;
  auditRecord(ctx, {
    table: 'mevzuat_belgeleri',
    id: belgeId,
    after: { kaynakAnahtari: text.kaynakAnahtari, sonuc, surumNo, maddeSayisi },
  });
  const { ad, numara } = parsed;
  const ileti = outcome(numara ? `${ad} (${numara})` : ad, written);
  return { sonuc, ileti, belgeId, ad, numara, surumNo, maddeSayisi, kaynakUrl: resmiUrl };
}

function outcome(ad: string, { sonuc, surumNo, maddeSayisi }: MevzuatYazimSonucu): string {
  const articles = formatInteger(maddeSayisi);
  // There is no default branch, so a further kind of result needs its own sentence here.
  switch (sonuc) {
    case 'yeni_belge':
      return `${ad} depoya eklendi: ${articles} madde.`;
    case 'yeni_surum':
      return `${ad} metni değişmişti; yeni sürüm (${surumNo}) yazıldı, önceki sürüm saklandı: ${articles} madde.`;
    case 'degismedi':
      return `${ad} metni depodakiyle aynı; yeni sürüm yazılmadı (sürüm ${surumNo}).`;
  }
}
