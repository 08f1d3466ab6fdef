// The general evaluations of the reports on a run's ratios.

import type { BandCode } from '#shared/analiz/bands.ts';
import { resultNotesOf } from '#shared/analiz/period-basis.ts';
import type { AssessmentView, ScoreView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { DebtAndCashView } from '#shared/contracts/oran/analiz-gelismis.ts';
import type { RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';
import { warningsBeside } from '#shared/oran/advanced/cash-quality.ts';
import { owesTradeAlone } from '#shared/oran/evaluation/result.ts';
import { HEALTH_BAND_POINTS } from '#shared/oran/health/components.ts';
import { judgedBand, SUMMARY_BAND_SEVERITY } from '#shared/oran/health/judged-band.ts';
import { meanwhile, ratioGravity } from '#shared/oran/health/ratio-gravity.ts';
import {
  GENEL_DEGERLENDIRME_REPORT_CODE,
  ORANLAR_REPORT_CODE,
  SAGLIK_SKORU_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import { buildExecutiveSummary, puanMetni } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, listeMetni, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import {
  type AttentionItem,
  type AttentionPriority,
  type ExecutiveSummary,
  FINANS,
} from '#shared/rapor/degerlendirme/summary.ts';
import { EMPTY_VALUE, quotedText } from '#shared/text/display.ts';
import { figureText } from '#shared/text/unit-text.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { kapsamOf, type LoadedRun } from './run-document.ts';

/**
 * Limits the steps in the summaries of the ratios and of the health score. The general evaluation
 * doesn't use it and passes on its whole plan.
 */
const STEP_COUNT = 3;
/**
 * Handed to listeMetni for the names of the lacking ratios; the count in front of them is the full
 * one.
 */
const NAMED_RATIOS = 4;
/**
 * The wider type allows a lookup by any string and makes the result possibly undefined, so callers
 * have to deal with bands that have no priority.
 */
const PRIORITIES: Readonly<Partial<Record<string, AttentionPriority>>> = SUMMARY_BAND_SEVERITY;

/**
 * Null means that the band gives no cause for attention, either because there is no band or
 * because the table has no entry for it. Other code relies on this to ask whether a band is weak.
 */
export const priorityOf = (band: string | null): AttentionPriority | null => PRIORITIES[band ?? ''] ?? null;

/**
 * Leads to the ratios page of this very run, not of the latest one. The row is added only when a
 * code is given; notes on the tables as a whole go without it.
 */
const ratioTarget = ({ run }: LoadedRun, referans: string, satir?: string) =>
  hedef('/analiz/oranlar', {
    parametreler: { calistirma: run.id },
    referans,
    ...(satir && { satir }),
  });

/**
 * The band as it is judged for counts and findings, which depends on the group and the band table
 * besides the stored band. Use it in place of current.band wherever ratios are counted or picked,
 * or the numbers in a report stop matching its findings. A ratio without a current value passes
 * null.
 */
export const infoBand = ({ group, current, bands }: RatioInfoDto): BandCode | null =>
  judgedBand({ group, bands, band: current?.band ?? null });

/**
 * Weighs a ratio in the light of the run's standing, so the same band can be handled differently
 * from one run to another. The inner value is the plain number inside the figure.
 */
const infoGravity = ({ code, group, current, bands }: RatioInfoDto, { standing }: LoadedRun) =>
  ratioGravity(
    { code, group, bands, band: current?.band ?? null, value: current?.value.value ?? null },
    standing,
  );

/**
 * Keeps ratios without a value in the list, with null, so a rule that looks at several ratios
 * together can tell that one is missing.
 */
const valuesOf = (infos: readonly RatioInfoDto[]) =>
  infos.map(({ code, current }) => ({ code, value: current?.value.value ?? null }));

/** The critical ones first. */
function badRatios(infos: readonly RatioInfoDto[]): RatioInfoDto[] {
  // Taken from the full list before anything is filtered, because owesTradeAlone judges one ratio
  // with the values of the others at hand.
  const values = valuesOf(infos);
  const judged = infos.filter(({ code }) => !owesTradeAlone(code, values));
  // Going through the bands one after the other sorts by severity and keeps the given order within
  // a band: weak, critical, weak comes out as the second, the first and the third.
  return ['KRITIK', 'ZAYIF'].flatMap((band) => judged.filter((info) => infoBand(info) === band));
}

/**
 * Keeps the order of badRatios, so critical ratios are handed on before weak ones.
 */
const badRatioItems = (infos: readonly RatioInfoDto[], loaded: LoadedRun): AttentionItem[] =>
  badRatios(infos).flatMap((info) => {
    const { code, name, groupLabel, current } = info;
    const gravity = infoGravity(info, loaded);
    // Two reasons to leave a ratio out: no gravity in this run's standing, or no current value to
    // quote in the sentence.
    if (!gravity || !current) return [];
    return maddeOlustur(
      gravity.oncelik,
      `${name} ${current.bandLabel?.toLocaleLowerCase('tr')} bantta: ${quotedText(current.value, current.valueText)}.`,
      { agirlik: gravity.agirlik, hedef: ratioTarget(loaded, `${groupLabel} · ${name}`, code) },
    );
  });

/** Stand before the ratios that they explain. */
const resultNoteItems = (loaded: LoadedRun): AttentionItem[] =>
  resultNotesOf(resultOf(loaded.run)).map((text) =>
    maddeOlustur('orta', text, { hedef: ratioTarget(loaded, 'Oran tabloları'), zorunlu: true }),
  );

/**
 * The list of bad ratios is used for the steps and for the count in the closing sentence. The
 * findings go through badRatioItems, which can drop some of them, so there may be fewer findings
 * than the count says.
 */
export function oranlarOzeti(infos: readonly RatioInfoDto[], loaded: LoadedRun): ExecutiveSummary {
  const bad = badRatios(infos);
  const calculated = infos.filter(({ current }) => current);
  // Only ratios that wait for data count as lacking. Of 28 ratios with 25 calculated, one not
  // applicable and one not calculable, 1 is left.
  const lacking = infos
    .filter(({ current, notApplicable, notCalculable }) => !current && !notApplicable && !notCalculable)
    .map(({ name }) => name);
  // Built in any case but added below only if something is lacking, so its sentence with a count
  // of 0 isn't shown.
  const gap = maddeOlustur(
    'orta',
    `${lacking.length} oran hesaplanamadı (veri eksik): ${listeMetni(lacking, NAMED_RATIOS)}.`,
    {
      hedef: ratioTarget(loaded, 'Oran tabloları'),
      zorunlu: true,
    },
  );
  // The steps take the first action of the first three bad ratios. The cut comes before the
  // actions are looked at, so a ratio without an action leaves a gap that no later one fills: with
  // five bad ratios, one of the first three lacking an action, there are two steps.
  return buildExecutiveSummary({
    kod: ORANLAR_REPORT_CODE,
    konu: 'Oran analizi',
    bulgular: [...resultNoteItems(loaded), ...badRatioItems(infos, loaded), ...(lacking.length ? [gap] : [])],
    yol: bad.slice(0, STEP_COUNT).flatMap(({ code, name, whatToDo: [action] }) =>
      action
        ? adimOlustur(`${name}: ${kisalt(action.text)}`, {
            hedef: ratioTarget(loaded, name, code),
            ...(action.horizon && { sure: `${action.horizon} gün içinde` }),
            sorumlu: FINANS,
          })
        : [],
    ),
    yargiEk: `${calculated.length} oran hesaplandı: ${calculated.filter((info) => infoBand(info) === 'IYI').length} tanesi iyi bantta, ${bad.length} tanesi zayıf veya kritik.`,
    dayanak: ['Oran formülleri ve eşik paketi bantları', 'Sektör eşiği varsa sektör seti'],
    kapsam: kapsamOf(loaded),
  });
}

/**
 * Turns one health component into findings: one for each weak or critical ratio, and one more if
 * the component has no score at all.
 */
function componentItems(
  { label, score, ratios }: ScoreView['health']['components'][number],
  infos: readonly RatioInfoDto[],
  loaded: LoadedRun,
): AttentionItem[] {
  // Recognises the heaviest ratios by their points, equal to those of the critical band, and not
  // by the name of their band. With two or more of them the sentence says "one of the ratios",
  // since none can be called the one that pulls most.
  const heaviest = ratios.filter(({ points }) => points === HEALTH_BAND_POINTS.value.KRITIK);
  const share = heaviest.length > 1 ? 'aşağı çeken oranlardan biri' : 'en çok bu oran aşağı çekiyor';
  // Uses the infos of the whole run and not just the ratios of this component, because the rule
  // below may need values that belong to another component.
  const values = valuesOf(infos);
  const items = ratios.flatMap(({ code, name, band, value, points }) => {
    if (owesTradeAlone(code, values)) return [];
    // An excess that the score counts as critical is critical here too.
    const priority = points === HEALTH_BAND_POINTS.value.KRITIK ? 'kritik' : priorityOf(band);
    if (!priority) return [];
    // Matched by code and possibly not found. The item is still made then, with the value as the
    // score view words it and without a weight.
    const info = infos.find((one) => one.code === code);
    const quoted = value && info?.current ? quotedText(info.current.value, value) : value;
    const state = `${name} ${priority === 'kritik' ? 'kritik' : 'zayıf'} bantta${quoted ? ` (${quoted})` : ''}`;
    // The effect on the component is mentioned only for a critical ratio that has points; one
    // without points has no part in the score to speak of.
    const weighs = priority === 'kritik' && points !== null;
    // The level of the item goes through meanwhile with the run's standing, while the sentence
    // keeps the band from priority. The level may therefore change without the wording following
    // it.
    return maddeOlustur(
      meanwhile(code, priority, loaded.standing),
      weighs ? `${state}; ${label} puanını ${share}.` : `${state}.`,
      {
        agirlik: info && infoGravity(info, loaded)?.agirlik,
        hedef: ratioTarget(loaded, `${label} · ${name}`, code),
      },
    );
  });
  // Compared with null on purpose: a component with a score of 0 has been scored and gets no note
  // about a redistributed weight.
  if (score !== null) return items;
  // Points to the page of the health score, since the note is about a component and not about one
  // ratio.
  const target = hedef('/analiz/saglik-skoru', {
    parametreler: { calistirma: loaded.run.id },
    referans: `Bileşen: ${label}`,
  });
  return [
    ...items,
    maddeOlustur(
      'orta',
      `${label} bileşeninde puanlanabilir oran yok; bu bileşenin ağırlığı diğerlerine dağıtıldı.`,
      { hedef: target, zorunlu: true },
    ),
  ];
}

/**
 * The infos add what the score view lacks for the findings: the exact values to quote and the data
 * for their weight.
 */
export function saglikSkoruOzeti(
  { health, confidence, disclaimer }: ScoreView,
  infos: readonly RatioInfoDto[],
  loaded: LoadedRun,
): ExecutiveSummary {
  // Either a score or the reason for its absence is handed over, not both. A score of 0 counts as
  // a score; the reason is the coverage note or, if that is empty, a fixed sentence. The steps are
  // the first three moves, in the order of the view.
  return buildExecutiveSummary({
    kod: SAGLIK_SKORU_REPORT_CODE,
    konu: 'Finansal sağlık',
    ...(health.figure.value === null
      ? { eksikNeden: health.coverageNote || 'Puanlanabilir oran bulunamadı.' }
      : { puan: fromFigureDto(health.figure), puanEtiketi: 'Finansal sağlık puanı' }),
    bulgular: [
      ...resultNoteItems(loaded),
      ...health.components.flatMap((component) => componentItems(component, infos, loaded)),
    ],
    yol: health.topMoves.slice(0, STEP_COUNT).map(({ ratioCode, ratioName, move, estimatedGain }) =>
      adimOlustur(`${ratioName}: ${kisalt(move)} (tahmini kazanç +${estimatedGain} puan)`, {
        hedef: ratioTarget(loaded, ratioName, ratioCode),
        sorumlu: FINANS,
      }),
    ),
    yargiEk: `Veri güven skoru ${puanMetni(fromFigureDto(confidence.figure)) ?? 'hesaplanamadı'}.`,
    dayanak: ['Sağlık puanı bileşenleri ve oran bantları', 'Veri güven skoru kuralları'],
    kapsam: kapsamOf(loaded),
    uyarilar: [disclaimer],
  });
}

/**
 * Flattens the three lists into one, nearest deadline first, and keeps the order within each list.
 * The plan table and the steps of the summary both use it, so a change here reaches both.
 */
export const plannedSteps = ({ actions30, actions60, actions90 }: AssessmentView) => [
  ...actions30.map((text) => ({ days: 30, text })),
  ...actions60.map((text) => ({ days: 60, text })),
  ...actions90.map((text) => ({ days: 90, text })),
];

/**
 * Collects findings from five sources besides the notes on the result: debt service, ratios, cash
 * warnings, contradictions and excluded instalments.
 */
export function genelDegerlendirmeOzeti(
  {
    assessment,
    ratios,
    debtService,
    cashQuality,
  }: DebtAndCashView & { assessment: AssessmentView; ratios: readonly RatioInfoDto[] },
  loaded: LoadedRun,
): ExecutiveSummary {
  // Gives the options object with its target, ready to be spread beside a weight or a mandatory
  // mark. Page, tab and run stay fixed; only the reference differs.
  const at = (referans: string) => ({
    hedef: hedef('/analiz/genel-ozet', {
      parametreler: { sekme: 'degerlendirme', calistirma: loaded.run.id },
      referans,
    }),
  });
  const { dscr, excluded } = debtService;
  // The plain number has to come after the spread, because it replaces the figure object that dscr
  // holds under the same name.
  const coverage = ratioGravity({ ...dscr, value: dscr.value.value }, loaded.standing);
  // Debt service is placed before the ratios, and left out when it has no gravity. The cash
  // warnings pass through warningsBeside together with the contradictions, which then follow as
  // items of their own. All planned steps are handed on, so a plan with two actions for each of
  // the three deadlines gives six.
  return buildExecutiveSummary({
    kod: GENEL_DEGERLENDIRME_REPORT_CODE,
    konu: 'Mali değerlendirme',
    bulgular: [
      ...resultNoteItems(loaded),
      ...(coverage
        ? [
            maddeOlustur(
              coverage.oncelik,
              `${dscr.name} ${dscr.bandLabel?.toLocaleLowerCase('tr')} bantta: ${quotedText(dscr.value, figureText(dscr.value) ?? EMPTY_VALUE)}.`,
              { ...at('Borç servisi'), agirlik: coverage.agirlik },
            ),
          ]
        : []),
      ...badRatioItems(ratios, loaded),
      ...warningsBeside(assessment.contradictions, cashQuality.warnings).map((text) =>
        maddeOlustur('orta', kisalt(text), at('Nakit akışı kalitesi')),
      ),
      ...assessment.contradictions.map((text) =>
        maddeOlustur('orta', kisalt(text), { ...at('Çelişkiler'), zorunlu: true }),
      ),
      ...(excluded.length
        ? [
            maddeOlustur(
              'orta',
              `${excluded.length} taksit, kuru bulunmadığı için borç servisine katılamadı.`,
              { ...at('Borç servisi'), zorunlu: true },
            ),
          ]
        : []),
    ],
    yol: plannedSteps(assessment).map(({ days, text }) =>
      adimOlustur(kisalt(text), { sure: `${days} gün içinde`, sorumlu: FINANS }),
    ),
    yargiEk: assessment.healthLine,
    dayanak: [
      'Analiz çalıştırmasının güçlü yön ve risk kuralları',
      'Kredi taksit planları ve dolaylı nakit akışı',
    ],
    kapsam: kapsamOf(loaded),
    uyarilar: [assessment.disclaimer],
  });
}
