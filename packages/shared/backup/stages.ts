/** What a running backup or restore is busy with, and the share of the whole time that has passed when it begins. */
export const BACKUP_STAGES = {
  kopya: { label: 'Veri dosyası kopyalanıyor', startsAt: 0 },
  paket: { label: 'Sıkıştırılıp şifreleniyor', startsAt: 10 },
  dogrulama: { label: 'Yazılan yedek doğrulanıyor', startsAt: 75 },
} as const;
export type BackupStage = keyof typeof BACKUP_STAGES;
