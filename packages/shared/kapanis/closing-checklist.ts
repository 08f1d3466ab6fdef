export const CLOSING_CHECKLIST_ROUTE = '/analiz/kapanis-kontrol';

/** In the order in which the items are listed everywhere. */
export const CLOSING_CHECKLIST_CODES = [
  'AMORTISMAN',
  'KIDEM',
  'REESKONT',
  'KUR_DEGERLEME',
  'STOK_SMM',
  'YANSITMA',
  'DONEM_AYIRICI',
  'GECICI_VERGI',
  'ORTAK_CARI',
] as const;
export type ClosingCode = (typeof CLOSING_CHECKLIST_CODES)[number];

/** What the trial balance shows of an entry: made, missing, nothing conclusive, or no need for it. */
export const CLOSING_CHECKLIST_STATUSES = ['yapilmis', 'yapilmamis', 'belirlenemedi', 'uygulanmaz'] as const;
export type ClosingStatus = (typeof CLOSING_CHECKLIST_STATUSES)[number];

export const CLOSING_CHECKLIST_STATUS_LABELS: Readonly<Record<ClosingStatus, string>> = {
  yapilmis: 'Yapılmış',
  yapilmamis: 'Yapılmamış görünüyor',
  belirlenemedi: 'Belirlenemedi',
  uygulanmaz: 'Uygulanmaz',
};

export const CLOSING_QUALITY_LEVELS = ['iyi', 'dikkat', 'belirsiz'] as const;
export type ClosingQualityLevel = (typeof CLOSING_QUALITY_LEVELS)[number];

export const CLOSING_QUALITY_LABELS: Readonly<Record<ClosingQualityLevel, string>> = {
  iyi: 'Kapanış kayıtları yapılmış görünüyor',
  dikkat: 'Yapılmamış kapanış kaydı var',
  belirsiz: 'Bazı maddeler belirlenemedi',
};

/** An item tells what to do only while it isn't settled. */
export const needsAttention = ({ status }: { status: ClosingStatus }): boolean =>
  status === 'yapilmamis' || status === 'belirlenemedi';

export const interimClosingText = (months: number): string =>
  `Ara dönem (${months} ay): bazı kapanış kayıtları yıl sonunda yapılır; geçici vergi matrahı için dönem sonu itibarıyla yapılması önerilir.`;

export const NO_OPENING_BALANCE_TEXT =
  'Açılış bilançosu (önceki yıl sonu çalıştırması) yok; amortismanın dönem içinde ayrılıp ayrılmadığı yalnız 796 hesabından ya da birikmiş amortisman bakiyesinden çıkarılır.';
