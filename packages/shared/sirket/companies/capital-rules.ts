import { type CompanyType, WITHOUT_PARTNERS } from './company-types.ts';

/** Their owners pay income tax and answer for all debts. */
const PERSONAL_FIRMS: readonly CompanyType[] = ['SAHIS', 'SERBEST_MESLEK', 'KOLLEKTIF', 'ADI_ORTAKLIK'];

const NO_CAPITAL_COMPANY =
  'TTK md. 376 sermaye şirketlerine uygulanır; bu şirket türü için sermaye kaybı derecelendirilmez.';

/** Whom TTK md. 376 doesn't concern (md. 124/2, 633), and why. */
const OUTSIDE_TTK376: Readonly<Partial<Record<string, string>>> = {
  ...Object.fromEntries(
    [...PERSONAL_FIRMS, ...WITHOUT_PARTNERS, 'DIGER'].map((type) => [type, NO_CAPITAL_COMPANY]),
  ),
  KOMANDIT:
    'Adi komandit şirket şahıs şirketidir; sermaye kaybı derecelendirilmez. Sermayesi paylara bölünmüş komandit şirkette TTK md. 376 uygulanır (md. 565/2): kaybı ayrıca hesaplayın.',
  KOOP: 'Kooperatifte sermaye kaybı TTK md. 376’ya göre derecelendirilmez. 1163 sayılı Kooperatifler Kanunu md. 63 uygulanır: varlığın yarısı karşılıksız kalırsa veya varlık borçları karşılamazsa yönetim kurulu genel kurulu hemen toplantıya çağırır ve durumu bildirir.',
};

const OUTSIDE_THIN_CAP: Readonly<Partial<Record<string, string>>> = {
  ...Object.fromEntries(
    PERSONAL_FIRMS.map((type) => [
      type,
      'Örtülü sermaye hükmü (KVK md. 12) kurumlar vergisi mükelleflerine uygulanır; bu şirket türü kapsam dışındadır.',
    ]),
  ),
  ...Object.fromEntries(
    WITHOUT_PARTNERS.map((type) => [
      type,
      'Örtülü sermaye hükmü (KVK md. 12) ortaklardan alınan borçlara uygulanır; dernek, vakıf ve site yönetiminin ortağı yoktur.',
    ]),
  ),
};

/** What an owner draws is no loan of his firm (GVK md. 41). The partners of an "adi ortaklık" may be companies. */
const OUTSIDE_PARTNER_INTEREST: Readonly<Partial<Record<string, string>>> = Object.fromEntries(
  PERSONAL_FIRMS.filter((type) => type !== 'ADI_ORTAKLIK').map((type) => [
    type,
    'İşletme sahibinin çektiği paraya emsal faiz (adat) işletilmez: GVK md. 41 bunu işletmeden çekiş sayar, örtülü kazanç hükmü (KVK md. 13) kurumlara uygulanır.',
  ]),
);

const OUTSIDE = {
  TTK376: OUTSIDE_TTK376,
  ORTULU_SERMAYE: OUTSIDE_THIN_CAP,
  ORTAK_ADATI: OUTSIDE_PARTNER_INTEREST,
} as const;

/** Why a rule that is made for companies with partners or a share capital doesn't concern a company of this type. */
export const outsideCapitalRule = (
  rule: keyof typeof OUTSIDE,
  companyType: string | null | undefined,
): string | null => OUTSIDE[rule][companyType ?? ''] ?? null;

export interface LostCapital {
  text: string;
  step: string;
}

/** Two thirds of the capital and the legal reserves are lost: without a decision of the general assembly the company ends. */
export function lostCapitalOf(
  tests: readonly { code: string; status: string; resultText: string; action?: string | null }[],
  companyType: string | null | undefined,
): LostCapital | null {
  const test = tests.find(({ code, status }) => code === 'TTK376' && status === 'RISKLI');
  return test && !outsideCapitalRule('TTK376', companyType)
    ? { text: test.resultText, step: test.action || negativeEquityStep(companyType) }
    : null;
}

export const NEGATIVE_EQUITY_TEXT = 'Özkaynaklar eksi: borçlar varlıkları aşıyor.';

/** What is to be done when the debts exceed the assets. */
export function negativeEquityStep(companyType: string | null | undefined): string {
  if (companyType === 'KOOP')
    return 'Genel kurul çağrısının ve bildirimin gerekip gerekmediğini değerlendirin (1163 sayılı Kooperatifler Kanunu md. 63).';
  return outsideCapitalRule('TTK376', companyType)
    ? 'Borçların hangi kaynakla ödeneceğini planlayın.'
    : 'Sermaye kaybını ve borca batıklığı değerlendirin (TTK md. 376).';
}
