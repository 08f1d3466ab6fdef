/*
 * Finds an analysis by its id, and puts one that failed or was stopped back into the queue. The
 * failed parts are reset first, then the analysis itself, then the audit record is written, and
 * the runner hears of it after the commit. Parts that did not fail are left untouched.
 */
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatAnalizleri } from '../../db/schema/index.ts';
import {
  guncelleMevzuatAnaliz,
  guncelleMevzuatParca,
  listMevzuatAnalizParcalari,
  type MevzuatAnalizi,
} from '../../db/stores/mevzuat/analyses.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { AnalizYurutucu } from './queue.ts';

export function analiziAl(db: Db, id: string): MevzuatAnalizi {
  const found = findById({ db }, mevzuatAnalizleri, id);
  if (!found) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Analiz kaydı'));
  return found;
}

/** Queues an analysis again; what failed is tried anew, what is done stays. */
export function analizSurdur(
  analizId: string,
  ctx: HandlerContext,
  yurutucu: AnalizYurutucu,
): { ileti: string } {
  const { durum, belgeSha256 } = analiziAl(ctx.db, analizId);
  const failed = listMevzuatAnalizParcalari(ctx.db, analizId).filter((part) => part.durum === 'hata');
  // A finished analysis may still hold failed parts, so 'tamam' alone is no reason to refuse.
  if (durum === 'tamam' && !failed.length)
    throw new ZvError('DOGRULAMA', 'Bu analiz zaten tamamlanmış; yeniden çalıştırılacak bir şey yok.');
  // Asked before the first write, so a repeated request changes nothing in a running analysis.
  if (yurutucu.aktifMi(analizId)) return { ileti: 'Bu analiz zaten çalışıyor ya da kuyrukta bekliyor.' };
  // A part whose text was already stored goes on from that text; one without it starts from
  // waiting.
  for (const { id, metin } of failed)
    guncelleMevzuatParca(
      ctx.repo,
      id,
      { durum: metin === null ? 'bekliyor' : 'metin_hazir', hataIletisi: null },
      'Parça yeniden denenecek',
    );
  guncelleMevzuatAnaliz(
    ctx.repo,
    analizId,
    {
      durum: 'kuyrukta',
      asama: 'Kuyruğa yeniden alındı',
      ilerleme: 0,
      hataIletisi: null,
      bitisZamani: null,
      // It was made without the parts that are tried again.
      belgeSha256: failed.length ? null : belgeSha256,
    },
    'Analiz kaldığı yerden sürdürülüyor',
  );
  auditRecord(ctx, {
    table: 'mevzuat_analizleri',
    id: analizId,
    after: { durum: 'kuyrukta', yenidenDenenenParca: failed.length },
  });
  // Queued after the commit, so the runner finds the rows already reset.
  ctx.afterCommit(() => yurutucu.kuyrugaAl(analizId));
  return {
    ileti: failed.length
      ? `Analiz kaldığı yerden sürdürülüyor; hata veren ${failed.length} parça yeniden denenecek.`
      : 'Analiz kaldığı yerden sürdürülüyor; tamamlanmış parçalar yeniden işlenmez.',
  };
}
