/*
 * Answers the bulletin requests: preview, draft, the recipient list and saving one recipient.
 * Preview and list read the database directly, while the draft does its work in a prepare step
 * whose outcome is then handed to the handler. Saving goes through the store, which also gets a
 * change note, and is audited afterwards. Recipients from the list and from a save pass through
 * one mapping, so both answers have the same shape.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type BultenAlicisi,
  mevzuatBultenAliciKaydet,
  mevzuatBultenAlicilari,
  mevzuatBultenOnizle,
  mevzuatBultenTaslak,
} from '#shared/contracts/mevzuat/bulten.ts';
import { yzDurumu } from '#shared/mevzuat/aciklama/katman.ts';
import {
  kaydetMevzuatBultenAlicisi,
  listMevzuatBultenAlicilari,
  type MevzuatBultenAlicisi,
} from '../../db/stores/mevzuat/bulletin-recipients.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { bultenOnizleDto } from './bulletin.ts';
import { type TaslakSonucu, taslakAc } from './draft.ts';

export function registerBultenHandlers(router: Router, runtime: MevzuatRuntime): void {
  router.handle(mevzuatBultenOnizle, ({ ay }, { db }) =>
    bultenOnizleDto(db, ay, yzDurumu(runtime.kancalar().aciklamaUretici)),
  );
  router.handle(
    mevzuatBultenTaslak,
    ({ ay }, ctx, result: TaslakSonucu) => {
      const { durum, aliciSayisi } = result;
      // The audit entry keeps the month, the status and the number of recipients; the rest of the
      // result goes to the caller alone.
      ctx.audit({ after: { ay, durum, aliciSayisi } });
      return result;
    },
    { prepare: (input, { db }) => taslakAc(input, db, runtime) },
  );
  router.handle(mevzuatBultenAlicilari, (_input, { db }) => ({
    alicilar: listMevzuatBultenAlicilari(db).map(aliciDto),
  }));
  router.handle(mevzuatBultenAliciKaydet, saveRecipient);
}

const aliciDto = ({ id, version, ad, eposta, status }: MevzuatBultenAlicisi): BultenAlicisi => ({
  id,
  ad,
  eposta,
  surum: version,
  aktif: status === 'aktif',
});

function saveRecipient(
  { id, surum, ...values }: InputOf<typeof mevzuatBultenAliciKaydet>,
  ctx: HandlerContext,
): BultenAlicisi {
  // An absent or empty id, and an absent or zero surum, are left out of the object altogether
  // instead of being passed as undefined.
  const saved = kaydetMevzuatBultenAlicisi(
    ctx.repo,
    { ...values, ...(id && { id }), ...(surum && { surum }) },
    'Bülten alıcısı kaydedildi',
  );
  // Uses the id of the saved row, since the input may carry none. Of the values only the active
  // flag is recorded, not the name or the e-mail address.
  auditRecord(ctx, { table: 'mevzuat_bulten_alicilari', id: saved.id, after: { aktif: values.aktif } });
  return aliciDto(saved);
}
