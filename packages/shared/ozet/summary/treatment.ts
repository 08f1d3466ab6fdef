/*
 * Merges the action plan and the ranked findings into one numbered list of steps. buildTreatment
 * takes the plan first; planStep ties an item to the finding of the same ratio, and the findings
 * still uncovered go through findingStep. Both produce a Draft, whose priority orders steps due at
 * the same time and is removed before the result is returned. Fixed tables supply roles, screens
 * and default wording, while ratioImpact supplies the money effect of moving a ratio. The findings
 * must arrive ranked, because when room runs out the first ones are kept.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure } from '../../money/figure.ts';
import { type ActionPlanItem, planAssessmentActions } from '../../oran/health/action-plan.ts';
import type { SummaryRole } from '../../rapor/degerlendirme/labels.ts';
import { formatTRY } from '../../text/display.ts';
import { figureText } from '../../text/unit-text.ts';
import type { SummaryScreenKey } from '../screens.ts';
import { ratioCodeOf, type SummaryFinding } from './findings/ranking.ts';
import { type CompanySummaryInput, ratioOf, type SummaryRatio } from './input.ts';
import { ratioImpact } from './ratio-gap.ts';
import { SUMMARY_LIMITS, type SummaryCategory } from './rules.ts';

export interface TreatmentStep {
  /**
   * Counts from 1, given after sorting and cutting, so the numbers have no holes.
   */
  order: number;
  /**
   * Prefixed "plan:" or "bulgu:" after the origin, which keeps the two kinds of step apart.
   */
  code: string;
  action: string;
  /** The ids of the findings that it addresses. */
  solves: string[];
  solvesText: string;
  impact: Figure | null;
  /**
   * When a step has a figure but no sentence of its own, buildTreatment writes the figure out
   * here.
   */
  impactText: string | null;
  horizon: ActionPlanItem['horizon'];
  role: SummaryRole;
  screen: SummaryScreenKey;
  origin: 'plan' | 'bulgu';
}

type Draft = Omit<TreatmentStep, 'order'> & { priority: Decimal };

/**
 * The Record type demands an entry for each plan code, so a new code fails to compile until it has
 * a role, screen and purpose.
 */
const PLAN_STEPS: Readonly<
  Record<ActionPlanItem['code'], { role: SummaryRole; screen: SummaryScreenKey; purpose: string }>
> = {
  SAGLIK_HAMLE: { role: 'finans', screen: 'saglik', purpose: 'Sağlık puanı' },
  CARI_ORAN_HEDEF: { role: 'finans', screen: 'oranlar', purpose: 'Cari oran' },
  TAHSILAT_SURESI: { role: 'satis_tahsilat', screen: 'oranlar', purpose: 'Tahsil süresi' },
  FINANSMAN_GIDERI: { role: 'finans', screen: 'oranlar-ek', purpose: 'Finansman gideri yükü' },
  SEKTOR_KALIBRASYON: {
    role: 'mali_musavir',
    screen: 'sektor',
    purpose: 'Eşiklerin sektöre göre kalibrasyonu',
  },
  VERI_GUVEN: { role: 'muhasebe', screen: 'saglik', purpose: 'Veri güveni ve puan kapsamı' },
  IZLEME: { role: 'yonetim', screen: 'oranlar', purpose: 'Mevcut yapının korunması' },
};

/**
 * Overrides the role of a step by its ratio; a ratio that is not listed keeps the role from the
 * step tables.
 */
const RATIO_ROLE: Readonly<Partial<Record<string, SummaryRole>>> = {
  DSO: 'satis_tahsilat',
  BRUT_MARJ: 'satis_tahsilat',
  DIO: 'satin_alma_stok',
  DPO: 'satin_alma_stok',
  FAALIYET_MARJ: 'yonetim',
  NET_MARJ: 'yonetim',
  ROA: 'yonetim',
  ROE: 'yonetim',
  OZKAYNAK_ORANI: 'yonetim',
};

/**
 * Picks the effect by the kind of step: health points, the increase in current assets, or the
 * result of ratioImpact. Null means that the step promises no amount.
 */
function planImpact(
  { code, healthGain }: ActionPlanItem,
  ratio: SummaryRatio | undefined,
  input: CompanySummaryInput,
) {
  const increase = input.plan.currentRatioTargets.assetIncreaseToGood;
  if (code === 'SAGLIK_HAMLE' && healthGain !== null)
    return {
      figure: estimated(healthGain, [], undefined, 'puan'),
      text: `Tahmini sağlık puanı katkısı +${healthGain} puan.`,
    };
  if (code === 'CARI_ORAN_HEDEF' && increase)
    return {
      figure: estimated(
        increase,
        ratio?.figure.sources,
        'İyi bandın alt sınırına ulaşmak için gereken dönen varlık artışı (KVYK sabitken).',
        'para',
      ),
      text: `Cari oran "İyi" bandın alt sınırına ulaşır; gereken dönen varlık artışı ${formatTRY(increase)} (KVYK sabitken).`,
    };
  // For the collection period this is the cash freed by fewer days. Other plan codes stop here,
  // even if they name a ratio.
  return ratio && (code === 'TAHSILAT_SURESI' || code === 'FINANSMAN_GIDERI')
    ? ratioImpact(ratio, input.workingCapitalDays)
    : null;
}

function planStep(
  item: ActionPlanItem,
  input: CompanySummaryInput,
  findings: readonly SummaryFinding[],
): Draft {
  const { code, ratioCode, text, horizon } = item;
  const { role, screen, purpose } = PLAN_STEPS[code];
  const ratio = ratioOf(input, ratioCode);
  // The health step can be about different ratios, so it alone names its ratio and takes that
  // ratio's role: for DSO, sales and collection in place of finance.
  const moved = code === 'SAGLIK_HAMLE' ? ratio : undefined;
  // Relies on ratio findings having the id "oran:" plus the ratio code. A match makes the plan
  // step stand in for the finding, with its title and score; without one the priority is zero.
  const solved = findings.find(({ id }) => id === `oran:${ratioCode}`);
  const impact = planImpact(item, ratio, input);
  return {
    code: `plan:${code}${ratioCode ? `:${ratioCode}` : ''}`,
    action: text,
    solves: solved ? [solved.id] : [],
    solvesText: solved?.title ?? (moved ? `${purpose}: ${moved.name}` : purpose),
    impact: impact?.figure ?? null,
    impactText: impact?.text ?? null,
    horizon,
    role: (moved && RATIO_ROLE[moved.code]) ?? role,
    screen,
    origin: 'plan',
    priority: solved?.score ?? ZERO,
  };
}

/**
 * Defaults by category, used when neither the ratio nor the finding brings an action of its own.
 */
const FINDING_STEPS: Readonly<Record<SummaryCategory, { action: string; role: SummaryRole }>> = {
  oran: {
    role: 'finans',
    action:
      'Oranın payını ve paydasını hesaplarına kadar inceleyin; bir sonraki dönem için hedef değer belirleyin.',
  },
  nakit: {
    role: 'finans',
    action:
      'Açık doğmadan tahsilatları öne çekin, ertelenebilir ödemeleri kaydırın ve kalan tutar için kredi limitini hazırlayın.',
  },
  banka: {
    role: 'finans',
    action:
      'Bankayla görüşün: riski azaltın, limit artışı isteyin ya da sözleşme koşulu için yazılı muafiyet alın.',
  },
  uyum: {
    role: 'mali_musavir',
    action:
      'Testin dayandığı hesapları ve yasal parametreyi doğrulayın; gereken düzeltmeyi beyandan önce yapın.',
  },
  vergi: {
    role: 'mali_musavir',
    action: 'Göstergeyi doğuran hesapları inceleyin; açıklayan belgeleri dosyalayın, hatalı kaydı düzeltin.',
  },
  tesvik: {
    role: 'mali_musavir',
    action:
      'Sürenin dayandığı kaydı açın; raporu, uzatmayı ya da kapatmayı son günden önce yapın ve tarihini kayda yazın.',
  },
  mutabakat: {
    role: 'muhasebe',
    action:
      'İki belgedeki tutarı hesap hesap karşılaştırın; farkı doğuran kaydı düzeltip analizi yeniden çalıştırın.',
  },
  risk: {
    role: 'finans',
    action: 'Kuralı tetikleyen kalemleri inceleyin; alınacak önlemi ve sorumlusunu belirleyin.',
  },
  capraz: {
    role: 'muhasebe',
    action:
      'Muhasebe bakiyesini programdaki kayıtlarla aynı tarihte karşılaştırın; eksik ya da hatalı kaydı tamamlayın.',
  },
  stres: {
    role: 'yonetim',
    action:
      'Bu senaryo için önlem planı hazırlayın: kısılacak giderleri ve başvurulacak finansman kaynağını önceden belirleyin.',
  },
  saglik: {
    role: 'yonetim',
    action: 'Bileşenin en düşük puanlı oranları için hedef koyun ve aylık olarak izleyin.',
  },
};

/**
 * Days until a step is due. The const assertion keeps the literal numbers, as the horizon type may
 * accept just certain values.
 */
const HORIZONS = { kritik: 30, yuksek: 60, orta: 90, dusuk: 90 } as const;

function findingStep(finding: SummaryFinding, input: CompanySummaryInput): Draft {
  const { id, category, title, severity, moneyImpact, screen, score } = finding;
  // Spreading an absent action changes nothing, so the category's text remains; a finding's own
  // action replaces the text but not the role.
  const { action, role } = { ...FINDING_STEPS[category], ...(finding.action && { action: finding.action }) };
  const ratio = ratioOf(input, ratioCodeOf(finding));
  // The ratio's action comes before the finding's. The figure is the finding's money impact, while
  // the sentence comes from ratioImpact, so either can be present without the other.
  return {
    code: `bulgu:${id}`,
    action: `${ratio?.name ?? title}: ${ratio?.action ?? action}`,
    solves: [id],
    solvesText: title,
    impact: moneyImpact,
    impactText: (ratio && ratioImpact(ratio, input.workingCapitalDays)?.text) ?? null,
    // The cash that runs out within weeks can't wait two months.
    horizon: category === 'nakit' && severity === 'yuksek' ? HORIZONS.kritik : HORIZONS[severity],
    role: (ratio && RATIO_ROLE[ratio.code]) ?? role,
    screen,
    origin: 'bulgu',
    priority: score,
  };
}

/** The run's action plan, with a step for each ranked finding that it leaves open. */
export function buildTreatment(
  input: CompanySummaryInput,
  findings: readonly SummaryFinding[],
): TreatmentStep[] {
  // Taken from the findings and not from the bands, because a deficit without a band counts as
  // well. It keeps the plan from advising mere monitoring beside a critical ratio.
  const outOfBand = findings.some(({ category }) => category === 'oran');
  const planned = planAssessmentActions({ ...input.plan, outOfBand }).items.map((item) =>
    planStep(item, input, findings),
  );
  const covered = new Set(planned.flatMap(({ solves }) => solves));
  // Plan steps take their places first, and findings fill what is left of maxSteps. The floor of
  // zero matters because a negative end would make slice count from the back and let findings
  // through.
  const further = findings
    .filter(({ id }) => !covered.has(id))
    .slice(0, Math.max(0, SUMMARY_LIMITS.maxSteps - planned.length));
  // Sorted by due time, then by higher priority: a 30-day step scoring 20 precedes a 60-day step
  // scoring 50. The sort is stable, so on a full tie plan steps stay ahead of findings.
  return [...planned, ...further.map((finding) => findingStep(finding, input))]
    .sort((a, b) => a.horizon - b.horizon || b.priority.comparedTo(a.priority))
    .slice(0, SUMMARY_LIMITS.maxSteps)
    .map(({ priority: _, ...draft }, index) => ({
      ...draft,
      order: index + 1,
      impactText: draft.impactText ?? (draft.impact && figureText(draft.impact)),
    }));
}
