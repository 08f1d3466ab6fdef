// What the wizard tells of an assessment: its steps, and what is left to do.
import type { CalcStep, NextAction } from '#kit/wizard/engine/result.ts';
import type { YasamOnizlemesi } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { TESVIK_TECHNOLOGY_LABELS } from '#shared/tesvik/veri/technology-classes.ts';
import { ELIGIBILITY_OUTCOME_LABELS } from '#shared/tesvik/yatirim/uygunluk/evaluate.ts';

/**
 * Limited to what the steps read, so a caller need not have a whole evaluation at hand.
 */
type Preview = Pick<YasamOnizlemesi, 'region' | 'gate' | 'minimumInvestment' | 'programs'>;

/**
 * The keys are texts because `met` is put into a template before the lookup; null has no entry and
 * has to be sorted out beforehand.
 */
const MINIMUM = { true: 'Karşılanıyor', false: 'Asgari tutarın altında' } as const;

/**
 * Gives a step either its value or the reason why there is none. The reason is dropped as soon as
 * a value exists, so callers can pass it every time.
 */
const known = (
  valueText: string | null,
  missingReason: string,
): Pick<CalcStep, 'valueText' | 'missingReason'> =>
  valueText === null ? { valueText, missingReason } : { valueText };

/**
 * A closed gate hides the technology class even if one was found. An open gate names the class if
 * there is one, as in 'Açık (teknoloji sınıfı: Yüksek teknoloji)'.
 */
function gateText({ allowed, technologyClass }: Preview['gate']): string {
  if (!allowed) return 'Kapalı: NACE doğrulanmalı';
  return technologyClass ? `Açık (teknoloji sınıfı: ${TESVIK_TECHNOLOGY_LABELS[technologyClass]})` : 'Açık';
}

/**
 * The steps run from region through gate and minimum amount to the programmes, in the order in
 * which one bears on the next. The tests compare them by position.
 */
export function assessmentCalcSteps(
  evaluation: Preview | null,
  missingRequired: readonly string[],
): CalcStep[] {
  // Missing answers come before an evaluation, which may date from before a field was emptied. A
  // null evaluation should come with at least one missing name, because the reason ends in that
  // list; the wizard asks for no steps when it has neither.
  if (!evaluation || missingRequired.length)
    return [
      {
        label: 'Program uygunluğu',
        valueText: null,
        missingReason: `Zorunlu bilgi eksik olduğu için hesap çalıştırılamadı: ${missingRequired.join(', ')}.`,
      },
    ];
  const { region, gate, minimumInvestment, programs } = evaluation;
  // `met` is null for two different causes. If `required` has no value either, there was no
  // minimum to compare with; otherwise the user's amount is what is lacking.
  const { met, required } = minimumInvestment;
  return [
    {
      label: 'Bölge',
      formula: 'İl → 9903 sayılı Karar EK-2 tablosu; il yoksa elle seçilen bölge.',
      ...known(
        region.value && `${region.value}. bölge`,
        'İl veya bölge girilmediği için bölge belirlenemedi.',
      ),
    },
    {
      label: 'NACE kapısı',
      formula:
        'NACE kodu girilmiş, Rev.2.1 sürümünde, eşleme listesinde bulunmuş ve belgeyle doğrulanmışsa otomatik uygunluk verilir.',
      valueText: gateText(gate),
    },
    {
      label: 'Asgari yatırım tutarı',
      formula:
        'Girilen sabit yatırım tutarı, bölgeye göre yasal parametredeki asgari tutarla karşılaştırılır.',
      ...known(
        met === null ? null : MINIMUM[`${met}`],
        required.value === null
          ? 'Bölge veya parametre eksik olduğu için karşılaştırılamadı.'
          : 'Sabit yatırım tutarı girilmediği için karşılaştırılamadı.',
      ),
    },
    ...programs.map(({ name, outcome }) => ({
      label: name,
      formula:
        'Program şartları 9903 motoruyla sınanır; NACE kapısı kapalıysa olumlu sonuç "Belirsiz" gösterilir.',
      valueText: ELIGIBILITY_OUTCOME_LABELS[outcome],
    })),
  ];
}

/**
 * Verification goes first because a closed gate holds back every favourable outcome. Without an
 * evaluation nothing is known about the gate, so just the two fixed actions are returned.
 */
export const assessmentNextActions = (evaluation: Pick<Preview, 'gate'> | null): NextAction[] => [
  ...(evaluation && !evaluation.gate.allowed
    ? [
        {
          label: 'NACE kodunu doğrulayın',
          detail:
            'Faaliyet belgenizdeki kodu Rev.2.1 sürümüyle karşılaştırın ve doğruladığınızı işaretleyin; o zamana kadar program sonuçları "Belirsiz" kalır.',
        },
      ]
    : []),
  {
    label: 'Değerlendirmeyi kaydedin',
    detail:
      'Kaydettiğiniz değerlendirme belge çıkınca belgeye bağlanır ve yaşam döngüsünde başvuru bilgisi olarak görünür.',
  },
  {
    label: 'E-TUYS hazırlık listesini izleyin',
    detail:
      'Başvuru için hazırlanacak belgeler E-TUYS hazırlığı sekmesindedir; başvuruyu E-TUYS üzerinden siz yaparsınız.',
  },
];
