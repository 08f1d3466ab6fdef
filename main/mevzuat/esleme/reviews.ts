// What users make of impacts: their state and note, and a reminder of the day from which a change holds.
import type { InputOf } from '#shared/contracts/define.ts';
import type { mevzuatEtkiGuncelle, mevzuatEtkiTakvimeEkle } from '#shared/contracts/mevzuat/esleme.ts';
import { isValidIsoDate } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { VADE_TAKVIMI } from '#shared/mevzuat/esleme/adlar.ts';
import { belgeEtiketi } from '#shared/mevzuat/esleme/metinler.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatEtkileri } from '../../db/schema/index.ts';
import {
  guncelleMevzuatEtki,
  type MevzuatEtkisi,
  takvimSatirininEtkileri,
} from '../../db/stores/mevzuat/impacts.ts';
import { duzeltVadeTakvimiSatiri, ekleVadeTakvimiSatiri } from '../../db/stores/takvim/tax-calendar.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { mevzuatBulgulariniSenkronla } from './findings.ts';
import { olayAnahtari } from './parameter-marks.ts';
import { etkiYeri } from './views.ts';

const TABLE = 'mevzuat_etkileri';

/**
 * Throws instead of returning nothing, so the callers can use the row without a check of their
 * own.
 */
function etkiAl(db: Db, id: string): MevzuatEtkisi {
  const found = findById({ db }, mevzuatEtkileri, id);
  if (!found) throw new ZvError('BULUNAMADI', 'Etki kaydı bulunamadı; sayfayı yenileyin.');
  return found;
}

/**
 * The two fields that a review can change; the audit record shows them before and after.
 */
const reviewOf = ({ durum, kullaniciNotu }: MevzuatEtkisi) => ({ durum, kullaniciNotu });

/**
 * Gives all chosen impacts the same state and note. If a later one has an outdated version, the
 * earlier ones must stay unchanged too, so the loop counts on the whole call being undone when a
 * write throws.
 */
export function etkileriGuncelle(
  { etkiler, durum, kullaniciNotu }: InputOf<typeof mevzuatEtkiGuncelle>,
  ctx: HandlerContext,
) {
  ctx.requireUser();
  // A field that wasn't sent is left out of the patch and keeps its stored value, whereas a note
  // that was sent empty is cleared to null.
  const patch = {
    ...(durum !== undefined && { durum }),
    ...(kullaniciNotu !== undefined && { kullaniciNotu: kullaniciNotu || null }),
  };
  for (const { etkiId, surum } of etkiler) {
    const before = etkiAl(ctx.db, etkiId);
    const saved = guncelleMevzuatEtki(ctx.repo, before, surum, patch, 'Etki durumu ya da notu güncellendi');
    auditRecord(ctx, { table: TABLE, id: etkiId, before: reviewOf(before), after: reviewOf(saved) });
  }
  const guncellenen = etkiler.length;
  // Once after the loop is enough, since the findings are brought in line with all impacts
  // together.
  if (guncellenen) mevzuatBulgulariniSenkronla(ctx.repo);
  return {
    guncellenen,
    ileti:
      durum === 'parametre_guncellendi'
        ? `${guncellenen} etki “parametre güncellendi” olarak işaretlendi. Parametre değerini siz girdiniz; bu işaret yalnız kaydı kapatır.`
        : `${guncellenen} etki güncellendi.`,
  };
}

export function etkiyiTakvimeEkle(
  { etkiler, tarih: typed }: InputOf<typeof mevzuatEtkiTakvimeEkle>,
  ctx: HandlerContext,
) {
  ctx.requireUser();
  // All rows are loaded before anything is written, so an unknown id stops the call early.
  const chosen = etkiler.map(({ etkiId, surum }) => ({ stored: etkiAl(ctx.db, etkiId), surum }));
  const first = chosen[0]?.stored;
  if (!first) throw new ZvError('DOGRULAMA', 'En az bir etki seçin.');
  // Title, basis and day are taken from the first impact alone, which is right only if all of them
  // stem from one change.
  if (chosen.some(({ stored }) => olayAnahtari(stored) !== olayAnahtari(first)))
    throw new ZvError('DOGRULAMA', 'Takvime tek seferde aynı değişikliğin etkileri eklenebilir.');
  const { yururlukTarihi } = first;
  // A typed day wins over the recorded one. A recorded day that isn't a valid ISO date counts as
  // none, and the user is asked for it.
  const tarih = typed ?? (yururlukTarihi && isValidIsoDate(yururlukTarihi) ? yururlukTarihi : null);
  if (!tarih)
    throw new ZvError(
      'DOGRULAMA',
      'Bu değişikliğin yürürlük tarihi kartta yazılı değil. Resmî metinden öğrendiğiniz yürürlük tarihini girin.',
    );
  // Several articles have no key of their own and would make the longest title.
  const yer = first.maddeAnahtari ? etkiYeri(first) : belgeEtiketi(first.belgeTur, first.belgeNo);
  const satir = {
    dueDate: tarih,
    title: VADE_TAKVIMI.baslikOnEki + yer,
    taxType: VADE_TAKVIMI.vergiTuru,
    periodLabel: '',
    basis: `${yer} — ${first.islemAdi ?? 'değişiklik'}`,
    note: VADE_TAKVIMI.not,
    fetchedAt: ctx.now,
  };
  // A wrong day is corrected in its row, unless another change has its reminder there too.
  const eski = chosen.find(({ stored }) => stored.vadeTakvimiId)?.stored.vadeTakvimiId;
  // Every impact linked to the old row, whether chosen now or not.
  const bagli = eski ? takvimSatirininEtkileri(ctx.db, eski) : [];
  // False when there is no old row, when another change shares it, or when the store couldn't
  // correct it; then the reminder goes through the insert below.
  const tasindi =
    eski &&
    bagli.every((one) => olayAnahtari(one) === olayAnahtari(first)) &&
    duzeltVadeTakvimiSatiri(ctx.db, eski, satir);
  // The insert may find the day already there and hand back that row with yeni false, which picks
  // the last message.
  const { id: takvimId, yeni: yeniSatir } = tasindi
    ? { id: eski, yeni: false }
    : ekleVadeTakvimiSatiri(ctx.db, satir);
  // Impacts that hang on the moved row without being chosen must take over the new day, or they
  // would keep the old one while their row shows another. The user sent no version for them, so
  // their stored one is used.
  const others = bagli.filter(({ id }) => !chosen.some(({ stored }) => stored.id === id));
  for (const { stored, surum } of [
    ...chosen,
    ...(tasindi ? others.map((stored) => ({ stored, surum: stored.version })) : []),
  ])
    guncelleMevzuatEtki(
      ctx.repo,
      stored,
      surum,
      { vadeTakvimiId: takvimId, vadeTarihi: tarih },
      'Yürürlük tarihi Vade Takvimi’ne eklendi',
    );
  // One record stands for the whole call, under the first impact; its count leaves out those that
  // merely followed the row.
  auditRecord(ctx, {
    table: TABLE,
    id: first.id,
    after: { vadeTakvimiId: takvimId, tarih, etkiSayisi: chosen.length },
  });
  const day = formatDateTR(tarih);
  if (tasindi)
    return { takvimId, tarih, yeniSatir, ileti: `Yürürlük tarihi Vade Takvimi’nde ${day} gününe taşındı.` };
  return {
    takvimId,
    tarih,
    yeniSatir,
    ileti: yeniSatir
      ? `Yürürlük tarihi (${day}) Vade Takvimi’ne eklendi. Bu bir vergi son günü değil, değişikliğin yürürlük tarihidir.`
      : `Bu tarih (${day}) Vade Takvimi’nde zaten vardı; ikinci satır eklenmedi.`,
  };
}
