/*
 * Puts a text or one of its articles on the watch list and switches existing entries between
 * 'aktif' and 'pasif'. Both handlers require a user first, write through ctx.repo, then record the
 * change for the audit and answer with a sentence for the user. Adding looks the place up before
 * it inserts, so a place that was taken off earlier gets its old row back instead of a second one.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { mevzuatIzlemeDurum, mevzuatIzlemeEkle } from '#shared/contracts/mevzuat/izleme.ts';
import { izlemeAdi } from '#shared/mevzuat/izleme/izleme.ts';
import { maddeAnahtarindanEtiket } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import {
  durumMevzuatIzlemeSecimi,
  ekleMevzuatIzlemeSecimi,
  findMevzuatIzlemeSecimi,
} from '../../db/stores/mevzuat/watch-selections.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { maddeAnahtariOf } from '../esleme/article-key.ts';

const TABLE = 'mevzuat_izleme_secimleri';
const RETURNED = 'İzleme yeniden etkinleştirildi';

export function izlemeyeEkle(input: InputOf<typeof mevzuatIzlemeEkle>, ctx: HandlerContext) {
  ctx.requireUser();
  const { belgeTur, belgeNo } = input;
  const yer = { belgeTur, belgeNo, maddeAnahtari: maddeAnahtariOf(ctx.db, input) };
  const ad = izlemeAdi(yer);
  const known = findMevzuatIzlemeSecimi(ctx.db, belgeTur, belgeNo, yer.maddeAnahtari);
  // An active entry is answered without a write, so repeating the request leaves no audit record.
  if (known?.durum === 'aktif') return { ileti: `${ad} zaten izleme listenizde.` };
  if (known) {
    // The version is that of the row just read; izlemeDurumu instead passes on the one its caller
    // sent.
    durumMevzuatIzlemeSecimi(ctx.repo, known.id, known.version, 'aktif', RETURNED);
    auditRecord(ctx, { table: TABLE, id: known.id, after: { durum: 'aktif' } });
    return { ileti: `${ad} yeniden izleme listenize alındı.` };
  }
  const maddeEtiketi = maddeAnahtarindanEtiket(yer.maddeAnahtari);
  const saved = ekleMevzuatIzlemeSecimi(ctx.repo, { ...yer, maddeEtiketi, ad }, 'İzleme listesine eklendi');
  auditRecord(ctx, { table: TABLE, id: saved.id, after: { ad } });
  return { ileti: `${ad} izleme listenize eklendi.` };
}

export function izlemeDurumu(
  { secimId, surum, durum }: InputOf<typeof mevzuatIzlemeDurum>,
  ctx: HandlerContext,
) {
  ctx.requireUser();
  const dropped = durum === 'pasif';
  const reason = dropped ? 'İzlemeden çıkarıldı' : RETURNED;
  // The input holds no name, so the one in the message comes from the row that the store returns.
  const { ad } = durumMevzuatIzlemeSecimi(ctx.repo, secimId, surum, durum, reason);
  auditRecord(ctx, { table: TABLE, id: secimId, after: { durum } });
  return {
    ileti: dropped
      ? `${ad} izlemeden çıkarıldı (kayıt silinmedi; yeniden ekleyebilirsiniz).`
      : `${ad} yeniden izleniyor.`,
  };
}
