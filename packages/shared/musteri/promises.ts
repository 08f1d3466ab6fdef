import { isOpenPromise } from '../nakit/promises/promise-pool.ts';
import type { BookedItem } from '../nakit/records/booked.ts';

/** What a customer has promised to pay: an invoice, an open item, or an amount that is tied to nothing. */
export const TAHSILAT_SOZU_ALACAK_TURLERI = ['fatura', 'acik_kalem', 'serbest'] as const;
export type PromisedReceivable = (typeof TAHSILAT_SOZU_ALACAK_TURLERI)[number];

export const TAHSILAT_SOZU_KANALLARI = ['telefon', 'eposta', 'yuz_yuze', 'mesaj', 'diger'] as const;
export type PromiseChannel = (typeof TAHSILAT_SOZU_KANALLARI)[number];

export const TAHSILAT_SOZU_ASAMALARI = ['bekliyor', 'ertelendi', 'tahsil_edildi', 'tutulmadi'] as const;
export type PromiseStage = (typeof TAHSILAT_SOZU_ASAMALARI)[number];

interface PromisedMoney {
  stage: PromiseStage;
  amountMinor: number;
  collectedDate: string | null;
  collectedMinor: number | null;
}

/** Whether the promise's money is that of its item, which was booked while the promise was open. */
export interface PaidWithItem {
  paidWithItem?: true;
}

/** An open promise is kept while its item of the cash plan is booked, from the day on which that money came. */
export const asBookedPromise = <Promised extends PromisedMoney>(
  promise: Promised,
  item: BookedItem | undefined,
): Promised & PaidWithItem =>
  item && isOpenPromise(promise)
    ? {
        ...promise,
        stage: 'tahsil_edildi',
        collectedDate: item.settledOn,
        collectedMinor: promise.amountMinor,
        paidWithItem: true,
      }
    : promise;

/** Where a promise stands in the cash plan: in it, or why not. */
export const TAHSILAT_SOZU_PLAN_DURUMLARI = [
  'planda',
  'kapali',
  'kalem_kapali',
  'cek_kalemi',
  'gecmis',
  'ufuk_disi',
] as const;
export type PromisePlanState = (typeof TAHSILAT_SOZU_PLAN_DURUMLARI)[number];

export const TAHSILAT_SOZU_ALACAK_TURU_ADLARI: Readonly<Record<PromisedReceivable, string>> = {
  serbest: 'Serbest tutar',
  fatura: 'Fatura',
  acik_kalem: 'Açık kalem',
};
export const TAHSILAT_SOZU_KANAL_ADLARI: Readonly<Record<PromiseChannel, string>> = {
  telefon: 'Telefon',
  eposta: 'E-posta',
  yuz_yuze: 'Yüz yüze',
  mesaj: 'Mesaj',
  diger: 'Diğer',
};
export const TAHSILAT_SOZU_ASAMA_ADLARI: Readonly<Record<PromiseStage, string>> = {
  bekliyor: 'Bekliyor',
  ertelendi: 'Ertelendi',
  tahsil_edildi: 'Tahsil edildi',
  tutulmadi: 'Tutulmadı',
};
export const TAHSILAT_SOZU_PLAN_DURUMU_ADLARI: Readonly<Record<PromisePlanState, string>> = {
  planda: 'Planda',
  kapali: 'Plan dışı',
  kalem_kapali: 'Bağlı kalem kapandı',
  cek_kalemi: 'Çekiyle planda',
  gecmis: 'Tarihi geçti; plan dışı',
  ufuk_disi: '13 haftadan sonra',
};

export const TAHSILAT_SOZU_BU_HAFTA_GUN = 7;
/** A promise that is later than this is a critical alert. */
export const SOZ_GECIKME_KRITIK_GUN = 7;
