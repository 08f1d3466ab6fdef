/*
 * Saves a user's note on a source of a research or on a ruling and returns it in the form the
 * screen uses. The target is checked before anything is written, then the note is stored, audited
 * and converted. The same conversion serves the research view, so a note looks alike after saving
 * and after loading.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { mevzuatNotKaydet, SatirNotu } from '#shared/contracts/mevzuat/arastirma.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { MEVZUAT_SATIR_NOT_DURUM_ADLARI, OZELGE_NOT_ANAHTARI } from '#shared/mevzuat/arastirma/satir-notu.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatBelgeleri } from '../../db/schema/index.ts';
import { kaydetMevzuatSatirNotu, type MevzuatSatirNotu } from '../../db/stores/mevzuat/row-notes.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { arastirmayiAl, okuKaynaklar } from './stored.ts';

export const satirNotuDto = ({ id, metin, durum, version, updatedAt }: MevzuatSatirNotu): SatirNotu => ({
  id,
  metin,
  durum,
  durumAdi: MEVZUAT_SATIR_NOT_DURUM_ADLARI[durum],
  surum: version,
  guncelleme: updatedAt,
});

type Istek = InputOf<typeof mevzuatNotKaydet>;

/**
 * Returns nothing on success and throws otherwise, so it has to run before the save.
 */
function satiriDenetle(db: Db, { hedefTuru, hedefId, satirRef }: Istek): void {
  if (hedefTuru === 'arastirma') {
    const sources = okuKaynaklar(arastirmayiAl(db, hedefId));
    if (!sources.some(({ anahtar }) => anahtar === satirRef))
      throw new ZvError('DOGRULAMA', 'Not yazılacak satır bu araştırmanın kaynak listesinde yok.');
    return;
  }
  // A document that does not exist and one of another type end in the same error.
  if (findById({ db }, mevzuatBelgeleri, hedefId)?.tur !== 'ozelge')
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Özelge'));
  // A ruling takes notes under one fixed key, unlike a research, where each source has its own.
  if (satirRef !== OZELGE_NOT_ANAHTARI)
    throw new ZvError('DOGRULAMA', 'Özelge notu yalnız özelgenin kendisine yazılabilir.');
}

export function notKaydet(input: Istek, ctx: HandlerContext): SatirNotu {
  satiriDenetle(ctx.db, input);
  const { hedefTuru, hedefId, satirRef, metin, durum, surum } = input;
  const note = kaydetMevzuatSatirNotu(
    ctx.repo,
    { hedefTuru, hedefId, satirRef, metin, durum, beklenenSurum: surum ?? null },
    'Mevzuat satır notu güncellendi',
  );
  // The audit entry names the target and the state but leaves out the text of the note.
  auditRecord(ctx, { table: 'mevzuat_satir_notlari', id: note.id, after: { hedefTuru, hedefId, durum } });
  return satirNotuDto(note);
}
