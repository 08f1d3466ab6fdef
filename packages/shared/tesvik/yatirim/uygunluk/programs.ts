/*
 * Judges one incentive programme for an investment and lists the supports it would bring.
 * evaluateProgram gathers conditions with three answers (met, not met, still to be confirmed) from
 * the general minimum, the programme's own minimum and its topic or sector rule. Beside them it
 * gives at most one reason why the tax reduction is barred; such a reason does not change the
 * conditions. supportsOf works apart from that and takes the decision on the tax reduction as a
 * flag. No state is kept, so the facts and the general minimum must be worked out before the call.
 */
import { formatTRY } from '../../../text/display.ts';
import type { TesvikProgrami } from '../../../vergi/tesvik-input.ts';
import {
  EMPLOYEE_SHARE_SUPPORT_REGION,
  EMPLOYER_SHARE_FIRST_REGION,
  HEDEF_INTEREST_SUPPORT_FIRST_REGION,
  HEDEF_TAX_REDUCTION_EXCLUDED_PROVINCE,
  MACHINE_SUPPORT_PROGRAMS,
} from '../definitions.ts';
import type { IncentiveParameterSet } from '../parameters.ts';
import { type EligibilityFacts, normalizeNace } from './facts.ts';
import type { EligibilityEngineInput } from './input.ts';
import { checkStrategicMinimum, type MinimumInvestmentCheck } from './minimum-investment.ts';
import { liesUnderAny, sectorCondition } from './sector.ts';

export interface ProgramCondition {
  /** None while the ministry or one of its lists has to confirm it. */
  met: boolean | null;
  /**
   * Text for a met condition. It may be empty where the rule never answers true, as in declared.
   */
  ok: string;
  /**
   * Text for both other answers, false and null, so it has to tell a refusal from a pending
   * confirmation by its wording.
   */
  fail: string;
}

export interface ProgramEvaluation {
  conditions: ProgramCondition[];
  /**
   * One reason even if several apply; evaluateProgram sets their order of precedence.
   */
  taxReductionBlock: string | null;
}

type Facts = Omit<EligibilityFacts, 'notes' | 'earthquakeNote'>;

/**
 * The order of the keys matters: taxReductionBlocks returns its texts in this order, and
 * evaluateProgram shows just the first text of the list it is given.
 */
const BLOCKING_DECLARATIONS = {
  usedAssets:
    'Kullanılmış tesis veya kullanılmış / yenileştirilmiş makine içeren yatırımda vergi indirimi uygulanmaz.',
  financeInsurance: 'Finans ve sigortacılık kurumları vergi indiriminden yararlanamaz.',
  buildOperateModel:
    'Yap-işlet, yap-işlet-devret ve rödovans sözleşmesine bağlı yatırımlarda vergi indirimi uygulanmaz.',
} as const;

/** Why the investment gets no tax reduction under any programme. */
export const taxReductionBlocks = (input: EligibilityEngineInput): string[] =>
  (Object.keys(BLOCKING_DECLARATIONS) as (keyof typeof BLOCKING_DECLARATIONS)[])
    .filter((declaration) => input[declaration])
    .map((declaration) => BLOCKING_DECLARATIONS[declaration]);

/**
 * A user's declaration can rule a programme out but cannot prove it: a declared topic gives null
 * and an undeclared one gives false. True is never returned, hence the empty ok text.
 */
const declared = (isDeclared: boolean, verification: string, missing: string): ProgramCondition => ({
  met: isDeclared ? null : false,
  ok: '',
  fail: isDeclared ? `${verification} (Bakanlık / liste doğrulaması gerekir).` : missing,
});

function ownCondition(
  program: TesvikProgrami,
  input: EligibilityEngineInput,
  { technology, priorityDeclared, region, inIstanbul }: Facts,
): ProgramCondition {
  switch (program) {
    // High technology gives true, medium-high gives null because the product must still be found
    // on the list, and any other class gives false. The fail text repeats the test on the class to
    // tell the last two apart.
    case 'teknoloji':
      return {
        met: technology === 'yuksek' || (technology === 'orta_yuksek' ? null : false),
        ok: 'Yüksek teknoloji sınıfı beyanı program kapsamıyla uyumlu.',
        fail:
          technology === 'orta_yuksek'
            ? 'Teknoloji Hamlesi, öncelikli ürün listesindeki yüksek / orta-yüksek teknoloji ürünlerini kapsar; ürününüz GTİP bazında listeyle doğrulanmalı (Bakanlık / liste doğrulaması gerekir).'
            : 'Yatırımın teknoloji sınıfı yüksek veya orta-yüksek olarak beyan edilmedi; Teknoloji Hamlesi bu sınıftaki ürünleri kapsar.',
      };
    case 'yerel':
      return declared(
        input.localTopicDeclared,
        'Yatırım konusunun ilin Yerel Yatırım Konuları Listesi ile eşleşmesi Bakanlık listesinden doğrulanmalı',
        'Yatırım konusu, ilin Yerel Yatırım Konuları Listesinde bulunmuyor (beyan).',
      );
    // Shares the priorityDeclared fact with 'oncelikli' below; the two differ in their texts and
    // in the extra minimum that ownMinimum adds here.
    case 'stratejik':
      return declared(
        priorityDeclared,
        'Stratejik Hamle yatırım konuları listesiyle eşleşme Bakanlıkça değerlendirilir (çağrı usulü)',
        'Yatırım konusu stratejik hamle konuları arasında görünmüyor (beyan).',
      );
    case 'oncelikli':
      return declared(
        priorityDeclared,
        'Öncelikli yatırım konusu eşleşmesi ek listeyle doğrulanmalı',
        'Yatırım konusu öncelikli konular arasında görünmüyor (beyan).',
      );
    case 'hedef':
      // It has no list of topics of its own, but a certificate supports only the sectors of the annex.
      return sectorCondition({ ...input, region, inIstanbul });
  }
}

function minimumCondition(
  { met, required }: MinimumInvestmentCheck,
  region: number | null,
): ProgramCondition {
  // An unknown threshold is shown as a question mark. In that case the note of the required
  // figure, if there is one, explains why the check stayed open.
  const threshold = required.value ? formatTRY(required.value) : '?';
  return {
    met,
    ok: `Asgari sabit yatırım tutarı sağlanıyor (eşik ${threshold}).`,
    fail:
      met === false
        ? `Yatırım tutarı ${region}. bölge asgari eşiğinin altında (eşik ${threshold}).`
        : (required.note ?? 'Asgari sabit yatırım tutarı denetlenemedi; Bakanlık doğrulaması gerekir.'),
  };
}

/** Without the least amount there is no certificate of the programme, so no contribution either. */
function ownMinimum(
  program: TesvikProgrami,
  { investment }: EligibilityEngineInput,
  { technology }: Facts,
  parameters: IncentiveParameterSet,
): { conditions: ProgramCondition[]; block: string | null } {
  // Other programmes get an empty list, which evaluateProgram reads as having no minimum of their
  // own.
  if (program !== 'stratejik') return { conditions: [], block: null };
  // The flag is true for the 'yuksek' class alone; medium-high technology is checked like the
  // rest. An undecided check adds its condition but no block, since only a clear false bars the
  // tax reduction.
  const { met, text } = checkStrategicMinimum(investment, technology === 'yuksek', parameters);
  return { conditions: [{ met, ok: text, fail: text }], block: met === false ? text : null };
}

/** Generation, distribution and storage of power, and distribution of gas. */
const ENERGY_CODES = ['35.11', '35.12', '35.14', '35.16', '35.22'];

/** What takes the tax reduction from target investments only (decree 9903 art. 10/2). */
function targetBlock(
  { naceCode, electricity }: EligibilityEngineInput,
  { inIstanbul }: Facts,
): string | null {
  // Tested before the energy codes, so an energy investment in this province gets the text about
  // the province.
  if (inIstanbul)
    return `Hedef Yatırımlar kapsamında ${HEDEF_TAX_REDUCTION_EXCLUDED_PROVINCE.value}'da gerçekleştirilen yatırımlarda vergi indirimi uygulanmaz (diğer destek unsurları değerlendirilebilir).`;
  const code = naceCode && normalizeNace(naceCode);
  // The user's electricity flag is enough without a code. With a code, 35.11.19 lies under 35.11
  // and is barred, while a code too short to tell gives null, which counts here as no block.
  return electricity || (code && liesUnderAny(code, ENERGY_CODES))
    ? 'Hedef Yatırımlar kapsamında elektrik üretim, dağıtım ve depolama ile doğal gaz dağıtım yatırımlarında vergi indirimi uygulanmaz (diğer destek unsurları değerlendirilebilir).'
    : null;
}

export function evaluateProgram(
  program: TesvikProgrami,
  input: EligibilityEngineInput,
  facts: Facts,
  generalBlocks: readonly string[],
  minimum: MinimumInvestmentCheck,
  parameters: IncentiveParameterSet,
): ProgramEvaluation {
  // The general condition is left out only when the programme has its own minimum and the general
  // one is met. If the general check is false or null, both conditions are listed.
  const own = ownMinimum(program, input, facts, parameters);
  // The general amount says nothing where the programme has a higher one.
  const general = own.conditions.length && minimum.met ? [] : [minimumCondition(minimum, facts.region)];
  // The block is the first one found: the bar for target investments, then the first general
  // block, then the programme's own missed minimum. The ?? operator passes over null, so an empty
  // generalBlocks list falls through to the last.
  return {
    conditions: [...general, ...own.conditions, ownCondition(program, input, facts)],
    taxReductionBlock:
      (program === 'hedef' ? targetBlock(input, facts) : null) ?? generalBlocks[0] ?? own.block,
  };
}

/** Region 1 has no years of it outside the three programmes; a zone or such a district counts as the next region. */
const hasEmployerShare = (program: TesvikProgrami, region: number | null, moved: boolean) =>
  MACHINE_SUPPORT_PROGRAMS.value.includes(program) ||
  region === null ||
  region + Number(moved) >= EMPLOYER_SHARE_FIRST_REGION.value;

export function supportsOf(
  program: TesvikProgrami,
  { industrialZone }: Pick<EligibilityEngineInput, 'industrialZone'>,
  { region, ek5District, earthquake }: Pick<Facts, 'region' | 'ek5District' | 'earthquake'>,
  taxReductionAllowed: boolean,
): string[] {
  // The joined text also serves as a flag: an empty string means no advantage of place. Being in
  // both a zone and such a district still moves the investment up by one region, because
  // hasEmployerShare adds Number(true), which is 1.
  const zones = [industrialZone && 'OSB', ek5District && 'EK-5 ilçesi'].filter(Boolean).join(' + ');
  // Only target investments depend on the region here, and an unknown region gives them no
  // interest support. hasEmployerShare does the opposite and keeps its support when the region is
  // null.
  const interest =
    program !== 'hedef' || (region !== null && region >= HEDEF_INTEREST_SUPPORT_FIRST_REGION.value);
  // Compared with the real region, not the one moved up by a zone. The text is appended to the
  // employer share and does not appear without it.
  const employee =
    region === EMPLOYEE_SHARE_SUPPORT_REGION.value ? ' + işçi hissesi ve stopaj desteği (6. bölge)' : '';
  // Supports that do not apply stand in the array as false, null or an empty string until the
  // filter drops them, so the order written here is the order shown.
  return [
    'KDV istisnası',
    'Gümrük vergisi muafiyeti',
    taxReductionAllowed && 'Vergi indirimi (indirimli kurumlar vergisi)',
    interest &&
      (MACHINE_SUPPORT_PROGRAMS.value.includes(program)
        ? 'Faiz / kâr payı desteği YA DA makine desteği (ikisi birlikte olmaz)'
        : 'Faiz / kâr payı desteği'),
    hasEmployerShare(program, region, zones !== '') && `SGK işveren hissesi desteği${employee}`,
    zones && `Alt bölge avantajı (${zones})`,
    earthquake && 'Deprem bölgesi geçici düzenleme avantajları (ayrıca değerlendirilir)',
  ].filter((support) => typeof support === 'string' && support !== '') as string[];
}
