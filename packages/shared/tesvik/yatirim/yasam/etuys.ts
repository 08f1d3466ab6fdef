/*
 * Turns a fixed list of E-TUYS tasks into a checklist for one certificate. buildEtuysChecklist
 * joins each task with two things it is given: the user's events, which say that a task is ready,
 * and the stages, which say how far the certificate has come. The two stay independent, so a ready
 * task does not complete its stage. Nothing is sent or stored; the result is built anew on each
 * call.
 */
import type { LifecycleEvent, StageStatus } from './events.ts';
import { ETUYS_NOTE, type StageCode } from './stages.ts';

interface EtuysItem {
  /**
   * Key that an event's itemCode must match exactly. Changing it would cut recorded events off
   * from their task, which would then show as not ready.
   */
  code: string;
  title: string;
  /**
   * Several tasks may share a stage, as the three for 'basvuru' do; they then show the same stage
   * status.
   */
  stage: StageCode;
  /** What the user gets ready outside the system. */
  prepare: string;
  userStep: string;
}

/**
 * The checklist keeps this order, which follows the course of a certificate from application to
 * transfer or cancellation.
 */
export const ETUYS_ITEMS: readonly EtuysItem[] = [
  {
    code: 'yetkilendirme',
    title: 'Şirket yetkilendirmesi ve elektronik imza',
    stage: 'basvuru',
    prepare: 'İmza yetkilisini gösteren belgeler ve geçerli nitelikli elektronik imza.',
    userStep: 'E-TUYS’ta şirketi ve işlem yapacak kullanıcıyı yetkilendirin.',
  },
  {
    code: 'yatirim_bilgileri',
    title: 'Yatırım bilgileri',
    stage: 'basvuru',
    prepare: 'Yatırımın yeri, konusu, NACE kodu, kapasitesi, süresi ve finansman kaynakları.',
    userStep: 'Başvuru formunu doldurup imzalayın; başvuru numarasını buraya kaydedin.',
  },
  {
    code: 'basvuru_ekleri',
    title: 'Başvuru ekleri',
    stage: 'basvuru',
    prepare: 'Bakanlığın yatırım türünüz için istediği izin, taahhütname ve borç durum yazıları.',
    userStep: 'Ekleri güncel duyurudaki listeyle karşılaştırıp yükleyin.',
  },
  {
    code: 'belge_kontrolu',
    title: 'Verilen belgenin kontrolü',
    stage: 'belge',
    prepare: 'Belgedeki tutar, süre, destek unsurları ve özel şartların başvurunuzla karşılaştırması.',
    userStep: 'Belgeyi E-TUYS’tan indirin; numarasını ve düzenleme tarihini olay olarak kaydedin.',
  },
  {
    code: 'revizyon_talebi',
    title: 'Revizyon talebi',
    stage: 'revizyon',
    prepare: 'Değişen tutar, süre, makine ya da taahhüt için gerekçe ve dayanak belgeler.',
    userStep: 'Revizyon talebini değişiklik uygulanmadan önce gönderin.',
  },
  {
    code: 'yerli_liste',
    title: 'Yerli makine-teçhizat listesi',
    stage: 'makine_listesi',
    prepare: 'Makine adı, adedi ve bedeli; satıcılardan proforma faturalar.',
    userStep: 'Listeyi E-TUYS’a girin; KDV istisnası onaylanan listeye göre uygulanır.',
  },
  {
    code: 'ithal_liste',
    title: 'İthal makine-teçhizat listesi',
    stage: 'makine_listesi',
    prepare: 'GTİP numarası, adet, para birimiyle bedel ve yeni ya da kullanılmış olduğu.',
    userStep: 'Listeyi E-TUYS’a girin; gümrük muafiyeti onaylanan listeye göre uygulanır.',
  },
  {
    code: 'fatura_dosyasi',
    title: 'Fatura ve ödeme dosyası',
    stage: 'fatura_odeme',
    prepare: 'Her makinenin faturası, gümrük beyannamesi ve banka ödeme belgesi.',
    userStep: 'Gerçekleşen alımları E-TUYS’taki listede işaretleyin.',
  },
  {
    code: 'gerceklesme_formu',
    title: 'Gerçekleşme bilgileri',
    stage: 'gerceklesme',
    prepare: 'Harcamaların türlerine göre toplamı ve dayanağı olan muhasebe kayıtları.',
    userStep: 'Gerçekleşme bilgilerini istenen dönemlerde E-TUYS’tan bildirin.',
  },
  {
    code: 'istihdam_belgesi',
    title: 'İstihdam belgesi',
    stage: 'istihdam',
    prepare: 'SGK hizmet listeleri ve belgedeki taahhütle karşılaştırması.',
    userStep: 'Çalışan sayısını istenen dönemler için E-TUYS’a girin.',
  },
  {
    code: 'vize_basvurusu',
    title: 'Tamamlama vizesi başvurusu',
    stage: 'tamamlama_vizesi',
    prepare: 'Gerçekleşen yatırımın listeleri, işletmeye geçişi ve taahhütleri gösteren belgeler.',
    userStep: 'Vize başvurusunu Karar’daki süre içinde E-TUYS’tan yapın.',
  },
  {
    code: 'devir_iptal_talebi',
    title: 'Devir veya iptal talebi',
    stage: 'devir_iptal',
    prepare: 'Devir sözleşmesi ya da iptal gerekçesi; yararlanılan desteklerin dökümü.',
    userStep: 'Talebi E-TUYS’tan yapın; geri alınabilecek destekleri önceden hesaplayın.',
  },
];

export function buildEtuysChecklist(
  events: readonly LifecycleEvent[],
  stages: readonly { code: string; status: StageStatus }[],
) {
  // Only 'etuys_hazir' events that name a task count. If a task was marked twice, the event that
  // comes later in the array sets the date, whatever the dates are, so the caller's order matters.
  // A code that is not in ETUYS_ITEMS enters the map but matches no task and does not raise the
  // count.
  const readyOn = new Map(
    events.flatMap(({ kind, itemCode, eventDate }) =>
      kind === 'etuys_hazir' && itemCode ? [[itemCode, eventDate] as const] : [],
    ),
  );
  // Stage codes are plain strings here, so the caller may pass more stages than the tasks refer
  // to; the extra ones are ignored.
  const statusOf = new Map(stages.map(({ code, status }) => [code, status]));
  // Spreading copies the task, so the shared list stays unchanged. A stage that was not passed
  // counts as 'bekliyor', and a task without an event gets false and a null date.
  const items = ETUYS_ITEMS.map((item) => ({
    ...item,
    ready: readyOn.has(item.code),
    readyDate: readyOn.get(item.code) ?? null,
    stageStatus: statusOf.get(item.stage) ?? ('bekliyor' as const),
  }));
  // Both counts come from the joined items, so readyCount cannot exceed total even with repeated
  // events.
  return {
    note: ETUYS_NOTE,
    items,
    readyCount: items.filter(({ ready }) => ready).length,
    total: items.length,
  };
}
