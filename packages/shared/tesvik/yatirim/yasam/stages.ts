/*
 * Holds the stages of an investment certificate as fixed data, from the application to a transfer
 * or cancellation, with the texts that explain each one. The array's order is the order of the
 * stages, so moving an entry changes the sequence. The events that complete a stage are recorded
 * elsewhere; two next steps quote their labels from `LIFECYCLE_EVENT_LABELS`, so the text keeps to
 * the name of the event when a label changes. `StageCode` is derived from the array, which makes
 * the array the one place to add or rename a stage.
 */
import { LIFECYCLE_EVENT_LABELS } from './event-kinds.ts';

/**
 * The shape that each entry is checked against by `satisfies`. That check reports a lacking or
 * misspelt field without widening the codes to plain strings.
 */
export interface LifecycleStage {
  /**
   * Becomes a member of `StageCode`, so renaming it changes that type and breaks typed code which
   * still uses the old word.
   */
  code: string;
  name: string;
  /**
   * Also tells when a stage can be passed over: the texts of `revizyon` and `devir_iptal` say that
   * the stage doesn't apply where there was no such event.
   */
  meaning: string;
  /** Done only with the number and the date of an official approval. */
  needsOfficial: boolean;
  /** What the user does while the stage isn't done. */
  nextStep: string;
}

/** The way of a certificate, in order. */
export const LIFECYCLE_STAGES = [
  {
    code: 'basvuru',
    name: 'Başvuru',
    needsOfficial: false,
    meaning:
      'Teşvik belgesi başvurusunun yapıldığı tarih; müracaat tarihinden önceki harcamalar hiçbir desteğe esas alınmaz.',
    nextStep:
      'Başvuru tarihini ve E-TUYS başvuru numarasını Başvuru ve değerlendirme sekmesine veya Olaylar sekmesine kaydedin.',
  },
  {
    code: 'belge',
    name: 'Teşvik belgesi',
    needsOfficial: true,
    meaning:
      'Bakanlığın verdiği belge. Resmî onay (belge numarası ve düzenleme tarihi) olmadan belge verilmiş sayılmaz.',
    nextStep: `Belgenin düzenleme tarihini ve resmî onay numarasını Olaylar sekmesinden "${LIFECYCLE_EVENT_LABELS.belge_verildi}" olarak kaydedin.`,
  },
  {
    code: 'revizyon',
    name: 'Revizyon',
    needsOfficial: true,
    meaning:
      'Belgedeki yatırım tutarı, süre, makine listesi veya taahhütlerde yapılan resmî değişiklik. Revizyon yoksa bu aşama uygulanmaz.',
    nextStep:
      'Revizyon yapıldıysa resmî onay numarasını ve tarihini Olaylar sekmesine girin; onaysız revizyon geçerli sayılmaz.',
  },
  {
    code: 'makine_listesi',
    name: 'Yerli / ithal makine listesi',
    needsOfficial: true,
    meaning: 'Belgeye bağlı makine-teçhizatın yerli ve ithal ayrımıyla listesi ve listenin resmî onayı.',
    nextStep: `Makine listesini girin ve Bakanlık onayını "${LIFECYCLE_EVENT_LABELS.makine_listesi_onayi}" olayı olarak kaydedin.`,
  },
  {
    code: 'fatura_odeme',
    name: 'Fatura ve ödeme',
    needsOfficial: false,
    meaning:
      'Listedeki her makine için fatura ve ödeme kaydı; faturası veya ödemesi olmayan makine gerçekleşmiş sayılmaz.',
    nextStep: 'Faturası veya ödeme tarihi eksik makineleri Makine listesi sekmesinden tamamlayın.',
  },
  {
    code: 'gerceklesme',
    name: 'Gerçekleşme',
    needsOfficial: true,
    meaning: 'Desteğe esas harcamaların toplam yatırıma oranı ve gerçekleşmenin Bakanlığa bildirimi.',
    nextStep:
      'Harcamaları Teşvik Belgeleri ve DİİB ekranından girin; gerçekleşme bildirimini resmî onayıyla birlikte Olaylar sekmesine kaydedin.',
  },
  {
    code: 'istihdam',
    name: 'İstihdam şartı',
    needsOfficial: false,
    meaning: 'Belgedeki istihdam taahhüdüne karşılık fiilen çalışan sayısı.',
    nextStep:
      'İstihdam sekmesinden tarih, taahhüt edilen ve fiilen çalışan sayısını (SGK hizmet listesi veya bordro kaynağıyla) girin.',
  },
  {
    code: 'tamamlama_vizesi',
    name: 'Tamamlama vizesi',
    needsOfficial: true,
    meaning: 'Yatırımın tamamlandığının Bakanlıkça onaylanması. Resmî onay olmadan vize alınmış sayılmaz.',
    nextStep:
      'Vize alındıysa onay numarasını ve tarihini Olaylar sekmesine kaydedin; alınmadıysa belge süresinin bitiminden önce başvurun.',
  },
  {
    code: 'devir_iptal',
    name: 'Devir veya iptal',
    needsOfficial: true,
    meaning: 'Belgenin başka şirkete devri ya da iptali; olay yoksa bu aşama uygulanmaz.',
    nextStep: 'Devir veya iptal kararını resmî onayıyla Olaylar sekmesine kaydedin.',
  },
] as const satisfies readonly LifecycleStage[];
/**
 * Works only because of `as const`: without it `code` would be `string`, and a mistyped stage
 * would compile.
 */
export type StageCode = (typeof LIFECYCLE_STAGES)[number]['code'];

/**
 * Tells the user that nothing here is sent to E-TUYS and that approval numbers and dates are
 * entered by hand after the result. A change that sends data there would make this text untrue.
 */
export const ETUYS_NOTE =
  'Zevra E-TUYS ile bağlantılı değildir: bu liste hazırlık içindir, hiçbir bilgi sisteme gönderilmez. Başvuru, belge, revizyon ve vize işlemleri E-TUYS üzerinden sizin tarafınızdan yapılır; resmî onay numarası ve tarihini sonuç geldikten sonra elle kaydedersiniz. Liste güncel Bakanlık duyuruları ve E-TUYS ekranlarıyla doğrulanmalıdır.';
