/** Their owners pay income tax and answer for all debts. */
const PERSONAL_FIRMS: readonly string[] = ['SAHIS', 'SERBEST_MESLEK', 'KOLLEKTIF', 'ADI_ORTAKLIK'];

/** Why a rule that is made for companies with a share capital doesn't concern a company of this type. */
const REASONS = {
  TTK376: 'TTK md. 376 sermaye şirketlerine uygulanır; bu şirket türü için sermaye kaybı derecelendirilmez.',
  ORTULU_SERMAYE:
    'Örtülü sermaye hükmü (KVK md. 12) kurumlar vergisi mükelleflerine uygulanır; bu şirket türü kapsam dışındadır.',
} as const;

const COOPERATIVE =
  'Kooperatifte sermaye kaybı TTK md. 376’ya göre derecelendirilmez. 1163 sayılı Kooperatifler Kanunu md. 63 uygulanır: varlığın yarısı karşılıksız kalırsa veya varlık borçları karşılamazsa yönetim kurulu genel kurulu hemen toplantıya çağırır ve durumu bildirir.';

export function outsideCapitalRule(
  rule: keyof typeof REASONS,
  companyType: string | null | undefined,
): string | null {
  if (rule === 'TTK376' && companyType === 'KOOP') return COOPERATIVE;
  return PERSONAL_FIRMS.includes(companyType ?? '') ? REASONS[rule] : null;
}
