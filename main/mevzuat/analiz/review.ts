/*
 * Carries out what is done to a single change card: setting its review state and note, and adding
 * an explanation from an optional writer. A new state reaches further than the card, since it can
 * realign the card's effects and open or cancel its task. An explanation takes two calls: an
 * asynchronous one that only reads the card and fetches the text, then a synchronous one that
 * checks the numbers and saves. Both kinds of save hand on the version the caller saw.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatKartAciklamaUret, mevzuatKartIncele } from '#shared/contracts/mevzuat/kart.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { MEVZUAT_ANALIZ_ROUTE } from '#shared/mevzuat/yerler.ts';
import { taskOfStep } from '#shared/takvim/gorev/step-task.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { mevzuatDegisiklikKartlari, tasks } from '../../db/schema/index.ts';
import { incelenMevzuatKart, type MevzuatKarti } from '../../db/stores/mevzuat/cards.ts';
import { listTasksBySource } from '../../db/stores/takvim/tasks.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { kartEtkileriniEsitle } from '../esleme/suspended.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { ACIKLAMA_KAPALI_ILETISI, aciklamaGirdisi, aciklamayiDogrula, hedefMetni } from './explanation.ts';
import { kartDto } from './views.ts';

/**
 * Names the table in the audit records and also in the link from a task to its card.
 */
const AUDITED = 'mevzuat_degisiklik_kartlari';

function kartiAl(db: Db, id: string): MevzuatKarti {
  const found = findById({ db }, mevzuatDegisiklikKartlari, id);
  if (!found) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kart'));
  return found;
}

export function kartIncele(
  { kartId, surum, incelemeDurumu, kullaniciNotu }: InputOf<typeof mevzuatKartIncele>,
  ctx: HandlerContext,
) {
  // Compared with undefined because an empty note is a real request: it is stored as null and
  // clears the old one.
  if (incelemeDurumu === undefined && kullaniciNotu === undefined)
    throw new ZvError('DOGRULAMA', 'Güncellenecek bir durum ya da not belirtilmedi.');
  // Read before the save, since the audit record and the decisions below need the old state.
  const before = kartiAl(ctx.db, kartId);
  const patch = {
    ...(incelemeDurumu !== undefined && { incelemeDurumu }),
    ...(kullaniciNotu !== undefined && { kullaniciNotu: kullaniciNotu || null }),
  };
  const saved = incelenMevzuatKart(ctx.repo, kartId, surum, patch, 'Kart durumu ya da notu güncellendi');
  const told = (card: MevzuatKarti) => ({
    incelemeDurumu: card.incelemeDurumu,
    kullaniciNotu: card.kullaniciNotu,
  });
  auditRecord(ctx, { table: AUDITED, id: kartId, before: told(before), after: told(saved) });
  // Effects are realigned only when the card enters or leaves 'ilgisiz'. From 'yeni' to 'gorev'
  // both sides are false and nothing runs; from 'ilgisiz' to 'yeni' they differ.
  if ((before.incelemeDurumu === 'ilgisiz') !== (saved.incelemeDurumu === 'ilgisiz'))
    kartEtkileriniEsitle(ctx.repo, saved);
  // Sending 'gorev' again for a card that already has it opens nothing, even if its task has been
  // completed since.
  if (incelemeDurumu === 'gorev' && before.incelemeDurumu !== 'gorev') gorevAc(ctx, saved);
  if (incelemeDurumu === 'ilgisiz') gorevIptal(ctx, saved);
  return kartDto(saved);
}

/**
 * The key by which a card's tasks are found again. gorevAc has to store the same screen and id, or
 * the next marking would miss the open task and add a second.
 */
const sourceOf = ({ id }: MevzuatKarti) =>
  ({ companyId: null, sourceScreen: 'mevzuat-kart', sourceKeys: [id] }) as const;

/**
 * Completed and cancelled tasks do not count, so a card marked again after that gets a new one.
 */
const openTaskOf = ({ db }: HandlerContext, card: MevzuatKarti) =>
  listTasksBySource(db, sourceOf(card)).find(({ status }) => status === 'acik');

/** Nobody needs to look at a change that concerns nobody. */
function gorevIptal(ctx: HandlerContext, card: MevzuatKarti): void {
  const task = openTaskOf(ctx, card);
  if (!task) return;
  const cancelled = { id: task.id, version: task.version, status: 'iptal' } as const;
  const reason = 'Değişiklik kartı ilgisiz sayıldı';
  saveWithHistory(tasks, cancelled, ctx.repo, reason, { action: 'status' });
}

/** The card's task, which all users see; a card has one open task, however often it is marked. */
function gorevAc(ctx: HandlerContext, card: MevzuatKarti): void {
  if (openTaskOf(ctx, card)) return;
  const { sourceScreen } = sourceOf(card);
  const task = taskOfStep(
    {
      kaynak: sourceScreen,
      baslik: [hedefMetni(card), card.konumEtiketi, 'değişikliğini değerlendirin'].filter(Boolean).join(' '),
      ufukGun: null,
      vade: null,
      sorumluRol: null,
      not: card.kullaniciNotu,
    },
    todayOf(ctx),
  );
  saveWithHistory(
    tasks,
    {
      ...task,
      priority: 'normal',
      linkedTable: AUDITED,
      linkedId: card.id,
      sourceScreen,
      sourceKey: card.id,
      sourceRoute: `${MEVZUAT_ANALIZ_ROUTE}?analiz=${card.analizId}`,
    },
    ctx.repo,
    'Değişiklik kartı görev olarak işaretlendi',
  );
}

type AciklamaIstegi = InputOf<typeof mevzuatKartAciklamaUret>;

/** The writer's text; none when there is no writer, or when he wrote nothing. */
export async function aciklamaIste(
  { kartId }: AciklamaIstegi,
  { db }: Pick<HandlerContext, 'db'>,
  { kancalar }: Pick<MevzuatRuntime, 'kancalar'>,
): Promise<string | null> {
  const { aciklamaUretici } = kancalar();
  // Without a writer the card is not looked up at all, so an unknown id raises no error here.
  if (!aciklamaUretici) return null;
  const card = kartiAl(db, kartId);
  const text = await aciklamaUretici(aciklamaGirdisi(card, hedefMetni(card)));
  // Text of nothing but spaces becomes null, which aciklamayiYaz answers just as if there were no
  // writer.
  return text.trim() || null;
}

/**
 * Second half of the explanation. The card is read anew and each number in the text is checked
 * against it before anything is saved: for a change from %25 to %30, a text that speaks of %10 is
 * refused and the 10 is named in the message.
 */
export function aciklamayiYaz(
  { kartId, surum }: AciklamaIstegi,
  ctx: HandlerContext,
  aciklama: string | null,
): ResultOf<typeof mevzuatKartAciklamaUret> {
  if (!aciklama) return { durum: 'kapali', ileti: ACIKLAMA_KAPALI_ILETISI, kart: null };
  const card = kartiAl(ctx.db, kartId);
  const { ok, bilinmeyenSayilar } = aciklamayiDogrula(aciklama, card, hedefMetni(card));
  if (!ok)
    return {
      durum: 'reddedildi',
      ileti: `Üretilen açıklama, kartın kaynağında bulunmayan sayı içerdiği için gösterilmedi (${bilinmeyenSayilar.join(', ')}). Sayı bekçisi metni reddetti.`,
      kart: null,
    };
  const saved = incelenMevzuatKart(ctx.repo, kartId, surum, { aciklama }, 'Açıklama / etki metni eklendi');
  // Records that an explanation was added, without its text.
  auditRecord(ctx, { table: AUDITED, id: kartId, after: { aciklama: true } });
  return {
    durum: 'uretildi',
    ileti: 'Açıklama sayı bekçisinden geçti ve karta eklendi.',
    kart: kartDto(saved),
  };
}
