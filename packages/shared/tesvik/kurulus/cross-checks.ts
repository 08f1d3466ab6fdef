/*
 * Finds contradictions between wizard answers that no single field can show. The kind of process
 * decides which rules apply, and each broken rule adds an issue tied to one field; an empty list
 * means that none was broken.
 */
import { KURULUS_REASONS, KURULUS_TAX_REASON, TYPE_DECISION_KINDS } from './fields.ts';
import type { KurulusKind } from './vocabulary.ts';

export type KurulusAnswers = Readonly<Record<string, string>>;

export interface KurulusIssue {
  /** The field to mark. */
  key: string;
  label: string;
  message: string;
}

/** Rules across the answers of a wizard whose fields are right by themselves. */
export function crossChecks(kind: KurulusKind, values: KurulusAnswers): KurulusIssue[] {
  const issues: KurulusIssue[] = [];
  // A missing answer is no yes, just like a blank one.
  const isYes = (key: string) => values[key] === 'evet';
  // The tax reason isn't among KURULUS_REASONS, so a yes to it alone still raises the issue and
  // just changes the message.
  if (TYPE_DECISION_KINDS.includes(kind) && !KURULUS_REASONS.some(isYes))
    issues.push({
      key: KURULUS_REASONS[0] ?? 'reasonLiability',
      label: 'Tür seçimi gerekçesi',
      message: isYes(KURULUS_TAX_REASON)
        ? 'Şirket türü yalnız vergi oranına göre seçilemez. Sorumluluk, ortaklık, sermaye, yönetim ya da teşvik koşulu gibi vergi dışı en az bir gerekçeyi de Evet olarak işaretleyin ve mali müşavirinizle doğrulayın.'
        : 'Tür seçimi için en az bir gerekçeyi Evet olarak işaretleyin. Gerekçesiz tür seçimi kabul edilmez.',
    });
  // An empty fromType is passed over here, so two blank answers don't count as the same type.
  if (kind === 'tur_degisikligi' && values.fromType && values.fromType === values.toType)
    issues.push({
      key: 'toType',
      label: 'Yeni tür',
      message: 'Yeni tür mevcut türle aynı olamaz. Tür değişikliği için farklı bir tür seçin.',
    });
  return issues;
}
