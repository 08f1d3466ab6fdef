/*
 * Holds the route, report code and tabs of one screen, and builds the address of a file's tab from
 * them. The task source named here is also the key that looks up the default horizon in days.
 */
import { GOREV_VARSAYILAN_UFUK_GUN, type TaskSourceScreen } from '../../nakit/tasks.ts';

export const DOVIZ_DONUSUM_ROUTE = '/uyum/doviz-donusum';
export const DOVIZ_DONUSUM_REPORT_CODE = 'doviz-donusum.destek';

export const DD_SEKMELER = ['genel', 'pozisyon', 'basvuru', 'gecmis'] as const;
export type DdSekme = (typeof DD_SEKMELER)[number];
export const DD_SEKME_ADLARI: Readonly<Record<DdSekme, string>> = {
  genel: 'Genel',
  pozisyon: 'Ek-C pozisyonu',
  basvuru: 'Başvuru hazırlığı',
  gecmis: 'İşlem geçmişi',
};

/**
 * For 'genel' and file 'abc' it gives /uyum/doviz-donusum?sekme=genel&dosya=abc.
 */
export const dovizDosyaYolu = (fileId: string, sekme: DdSekme): string =>
  `${DOVIZ_DONUSUM_ROUTE}?sekme=${sekme}&dosya=${fileId}`;

export const DOVIZ_DONUSUM_GOREV_KAYNAGI: TaskSourceScreen = 'doviz-donusum';
/** In how many days a task falls due whose document has no last day by law. */
export const DD_GOREV_UFUK_GUN = GOREV_VARSAYILAN_UFUK_GUN[DOVIZ_DONUSUM_GOREV_KAYNAGI];
