/** What a customer has promised to pay: an invoice, an open item, or an amount that is tied to nothing. */
export const TAHSILAT_SOZU_ALACAK_TURLERI = ['fatura', 'acik_kalem', 'serbest'] as const;
export type PromisedReceivable = (typeof TAHSILAT_SOZU_ALACAK_TURLERI)[number];

export const TAHSILAT_SOZU_KANALLARI = ['telefon', 'eposta', 'yuz_yuze', 'mesaj', 'diger'] as const;
export type PromiseChannel = (typeof TAHSILAT_SOZU_KANALLARI)[number];

export const TAHSILAT_SOZU_ASAMALARI = ['bekliyor', 'ertelendi', 'tahsil_edildi', 'tutulmadi'] as const;
export type PromiseStage = (typeof TAHSILAT_SOZU_ASAMALARI)[number];

/** Where a promise stands in the cash plan: in it, or why not. */
export const TAHSILAT_SOZU_PLAN_DURUMLARI = [
  'planda',
  'kapali',
  'kalem_kapali',
  'cek_kalemi',
  'gecmis',
  'ufuk_disi',
] as const;
