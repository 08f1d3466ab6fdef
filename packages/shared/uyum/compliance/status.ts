/*
 * Defines the outcomes of a compliance test with their labels, sort ranks and disclaimers, and
 * turns stored text back into a typed status. The status list is the source of the type, so a new
 * status also needs a label and a rank before the code compiles.
 */
import { defined } from '../../money/defined.ts';

export const COMPLIANCE_STATUSES = ['UYGUN', 'DIKKAT', 'RISKLI', 'HESAPLANAMADI'] as const;
export type ComplianceStatus = (typeof COMPLIANCE_STATUSES)[number];

export const COMPLIANCE_STATUS_LABELS: Readonly<Record<ComplianceStatus, string>> = {
  UYGUN: 'Uygun',
  DIKKAT: 'Dikkat',
  RISKLI: 'Riskli',
  HESAPLANAMADI: 'Hesaplanamadı',
};

/** What needs attention comes first. */
export const STATUS_ORDER: Readonly<Record<ComplianceStatus, number>> = {
  RISKLI: 0,
  DIKKAT: 1,
  HESAPLANAMADI: 2,
  UYGUN: 3,
};

/**
 * Matching is exact, so 'uygun' or an unknown value reads as HESAPLANAMADI instead of passing for
 * a result.
 */
export const complianceStatusOf = (stored: string): ComplianceStatus =>
  COMPLIANCE_STATUSES.find((status) => status === stored) ?? 'HESAPLANAMADI';

export const COMPLIANCE_PACK_VERSION = '1.0.0';

export const COMPLIANCE_DISCLAIMERS = [
  'Testler dönem sonu mizanından hesaplanır; dönem içindeki en yüksek bakiyeleri ve mizan dışı bilgileri görmez.',
  'Sonuçlar ön değerlendirmedir; yönetim organının, idarenin veya meslek mensubunun kararının yerine geçmez.',
] as const;

/**
 * The end date stands both in validTo and written out in the text, so the two must change
 * together.
 */
export const TTK376_TEMPORARY_EXCLUSION = defined(
  {
    validTo: '2027-01-01',
    text: 'TTK 376 Tebliğinin geçici 1. maddesi, 01.01.2027 tarihine kadar henüz ifa edilmemiş yabancı para yükümlülüklerden doğan kur farkı zararlarının hesap dışında tutulmasına izin verir. Bu tutar mizandan ayrılamadığı için teste uygulanmadı.',
  },
  'TTK 376 Tebliği geçici md. 1 (RG 10.12.2025, 33103)',
  '2025-12-10',
);
