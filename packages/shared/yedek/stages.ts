/** What a running backup or restore is busy with. */
export const BACKUP_STAGE_LABELS = {
  kopya: 'Veri dosyası kopyalanıyor',
  paket: 'Yedek sıkıştırılıp şifreleniyor',
  dogrulama: 'Yedek okunup doğrulanıyor',
  birlestirme: 'Geçmiş ve denetim izi birleştiriliyor',
  yerlestirme: 'Veri yerine konuyor',
} as const;
export type BackupStage = keyof typeof BACKUP_STAGE_LABELS;

/** The payload of the event `backup.progress`. */
export interface BackupProgress {
  stage: BackupStage;
  percent: number;
}
