// The rows that follow from other tables.
import type { TaxRiskCode } from '../../../uyum/applicability/rows/trial-balance-risks.ts';
import { TAX_RISK_DEFS } from '../../../uyum/tax-risk/definitions.ts';
import { TAX_RISK_GUIDANCE } from '../../../uyum/tax-risk/guidance.ts';
import { KURGAN_QUESTIONS } from '../kurgan-questions.ts';
import { AUDIT_SOURCES } from '../sources.ts';
import { type AuditScenario, family, measure } from './scenario.ts';

/**
 * Turns each questionnaire entry into one yes-or-no row, so a new question needs no edit here. A
 * question of level 'yuksek' weighs 3 and any other level 2, while flagLevel keeps the level
 * itself. The 13 in the texts is typed in, not counted from KURGAN_QUESTIONS.
 */
export const KURGAN_SORU = family(
  'kurgan',
  ['KURGAN', 'GIB'],
  AUDIT_SOURCES.VUK,
  KURGAN_QUESTIONS.map(({ code, number, text, level, remedy, documents }) => ({
    ...measure(`KRG_${code}`, 'bayrak', 'metin', level === 'yuksek' ? 3 : 2, ['kurgan_anket']),
    flagLevel: level,
    title: `KURGAN sorusu ${number}: ${text}`,
    whatItChecks:
      'Sahte belge kullanma incelemesinde müfettişin baktığı 13 sorudan biridir; yanıt öz değerlendirme formundan okunur.',
    reasonTemplate: 'Öz değerlendirme yanıtı: {yanit}.',
    evidence: ['KURGAN 13 soru öz değerlendirme formu'],
    remedy,
    documents,
  })),
);

/**
 * Builds one complete row for a tax risk code. Because its rows do not pass through family, it
 * sets the family, agency and sources itself; source is a key of AUDIT_SOURCES, so a misspelt one
 * fails type checking.
 */
function signal(
  taxRiskCode: TaxRiskCode,
  key: string,
  weight: number,
  source: keyof typeof AUDIT_SOURCES,
  whatItChecks: string,
): AuditScenario {
  // A code without guidance still yields a row, with an empty remedy and no documents.
  const { steps = [], documents = [] } = TAX_RISK_GUIDANCE[taxRiskCode] ?? {};
  // The spread stands first, so the fields written after it win over any of the same name from
  // measure.
  return {
    ...measure(`VR_${taxRiskCode}`, 'ozel', 'yuzde', weight, ['mizan']),
    taxRiskCode,
    whatItChecks,
    documents,
    family: key,
    agency: ['VDK'],
    title: `İnceleme göstergesi: ${TAX_RISK_DEFS[taxRiskCode].name}`,
    // The signal words its own reason.
    reasonTemplate: '',
    remedy: steps.join(' '),
    evidence: ['Göstergeye giren mizan satırları'],
    sources: [AUDIT_SOURCES[source]],
  };
}

/**
 * The second argument places each signal in a family, some of which also have rows of their own,
 * such as 'ortulu_sermaye'. The weight is chosen here per signal.
 */
export const VERGI_RISKI = [
  signal(
    'ORTAKLARDAN_ALACAKLAR',
    'ortulu_kazanc',
    2,
    'KVK',
    'Ortaklardan alacakların bilançodaki ağırlığını ölçer.',
  ),
  signal(
    'ORTULU_SERMAYE',
    'ortulu_sermaye',
    1,
    'KVK',
    'Ortaklara borçları örtülü sermaye sınırıyla karşılaştırır.',
  ),
  signal(
    'FINANSMAN_GIDER_KISITI',
    'gider_fazlalik',
    2,
    'KVK',
    'Yabancı kaynakların özkaynağı aşıp aşmadığına bakar.',
  ),
  signal('DEVREDEN_KDV', 'hesap_analizi', 1, 'KDVK', 'Devreden KDV’nin bilançodaki ağırlığını ölçer.'),
  signal('ZARAR_BEYANI', 'davranis', 2, 'KVK', 'Dönemin zararla kapanıp kapanmadığına bakar.'),
  signal('SERMAYE_KAYBI', 'hesap_analizi', 2, 'VUK', 'Sermayenin ne kadarının karşılıksız kaldığını ölçer.'),
  signal(
    'SIPARIS_AVANSLARI',
    'satis_kaynakli',
    2,
    'VUK',
    'Faturaya dönüşmemiş sipariş avanslarının ağırlığını ölçer.',
  ),
  signal('SUPHELI_ALACAKLAR', 'hatali_degerleme', 1, 'VUK', 'Şüpheli alacakların ağırlığını ölçer.'),
  signal('KARLILIK_GOSTERGESI', 'sektor_sapma', 1, 'VUK', 'Aktif kârlılığını bilgi olarak gösterir.'),
  signal(
    'BANKA_MUTABAKATI',
    'hesap_analizi',
    1,
    'VUK',
    'Banka hesaplarının ekstreyle mutabakatını hatırlatır.',
  ),
];
