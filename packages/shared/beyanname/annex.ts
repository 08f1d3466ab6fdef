// The evaluation of a corporate tax return's annex tables, as its screen and its report show it.

export const ANNEX_STATUSES = ['RISK', 'DIKKAT', 'BILGI'] as const;
export type AnnexStatus = (typeof ANNEX_STATUSES)[number];

export const ANNEX_STATUS_LABELS: Readonly<Record<AnnexStatus, string>> = {
  RISK: 'Risk',
  DIKKAT: 'Dikkat',
  BILGI: 'Bilgi',
};

export const NO_ANNEX_TITLE = 'Beyanname analizi yok';
export const NO_ANNEX_REASON = 'Bu çalıştırma için beyanname analizi bulunamadı.';

export const countOfStatus = (sections: readonly { status: AnnexStatus }[], wanted: AnnexStatus): number =>
  sections.filter(({ status }) => status === wanted).length;

/** "KKEG: Tutar yüksek" has the tag "KKEG". */
export function splitComment(comment: string): { tag: string | null; body: string } {
  const [, tag = null, body = comment] = /^([A-ZÇĞİÖŞÜ][A-ZÇĞİÖŞÜ ()]{1,24}):\s+(.*)$/s.exec(comment) ?? [];
  return { tag, body };
}
