/*
 * Evaluates the VAT exemption for software sold from a technology zone. The answers become checks,
 * the checks one common judgement on software, and judge gives each component that judgement or a
 * fixed one according to its kind. The steps build on each other: the law's term is settled before
 * the checks, the components before their totals, and the VAT flow before finish. Warnings, steps
 * and open points gather in ctx on the way.
 */
import { moneyFigure } from '../../../bordro/calculation.ts';
import { ZERO } from '../../../money/decimal.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { formatDateTR } from '../../../text/dates.ts';
import type { Answer } from '../catalogue.ts';
import { endOfLaw } from '../term.ts';
import {
  begin,
  buildComponents,
  type ComponentInput,
  type Judgement,
  totals,
  type VatBlock,
  vatFlow,
} from './calculation.ts';
import { GECICI20_CONDITIONS, type Gecici20Condition } from './condition-texts.ts';
import { checksOf, judgeBy, proofsOf, weigh } from './conditions.ts';
import { finish } from './finish.ts';
import type { KdvWizardResult } from './result.ts';
import { explainComponents } from './steps.ts';
import { G20_COMPONENT_LABELS, G20_SOFTWARE_KINDS, type G20ComponentKind } from './vocabulary.ts';

export interface Gecici20Input extends Readonly<Record<Gecici20Condition, Answer>> {
  date: string;
  components: readonly ComponentInput<G20ComponentKind>[];
  vat: VatBlock;
}

const NO_REFUND =
  'Bu istisnada yüklenilen KDV indirilir, indirilemeyen kısmı iade edilmez (KDV Genel Uygulama Tebliği II/G-2); devreden olarak izlenir.';

const isNamedSoftware = (kind: G20ComponentKind) => G20_SOFTWARE_KINDS.some((named) => named === kind);
const isSoftware = (kind: G20ComponentKind) => isNamedSoftware(kind) || kind === 'diger_yazilim';

export function evaluateGecici20(input: Gecici20Input, set: ParameterSet): KdvWizardResult {
  const ctx = begin(set);
  const { date } = input;
  // Without exempt earnings the software isn't exempt either, whatever was answered.
  const ended = endOfLaw(ctx.reader, '4691_gecici2', date);
  if (ended)
    ctx.warnings.push(
      `Kazanç istisnası ${formatDateTR(ended)} tarihinde sona erdi; KDV istisnası da uygulanmaz.`,
    );
  // Overruling the answer before the checks are made lets the usual path do the rest: the
  // condition becomes a bar and judgeBy taxes the software. The input itself stays unchanged.
  const answers = ended ? { ...input, earningsExemptPeriod: 'hayir' as const } : input;
  // With nothing but support in the sale, the checks are neutralised and `software` comes out as
  // exempt, which does no harm because judge taxes such kinds without consulting it.
  const checks = weigh(
    ctx,
    checksOf(GECICI20_CONDITIONS, answers, 'producedInZone', 'entrepreneurInZone', 'earningsExemptPeriod'),
    input.components.some(({ kind }) => isSoftware(kind) || kind === 'guncelleme'),
  );
  const software = judgeBy(checks, 'Kanunda sayılan yazılım türü; koşullar sağlanıyor.');

  // Where a condition already fails, finding the right kind couldn't help, so the component is
  // taxed outright instead of being left open.
  const unnamed: Judgement =
    software.treatment === 'vergili'
      ? software
      : {
          treatment: 'dogrulanmali',
          reason: 'Yazılımın kanunda sayılan türlerden birine girdiği doğrulanmadan istisna uygulanmaz.',
        };
  const kinds = input.components.map(({ kind }) => kind);
  // diger_yazilim with guncelleme leaves the update open at best; add one named kind and the
  // update follows the common judgement, as it does when sold alone.
  const onlyUnnamed = kinds.includes('diger_yazilim') && !kinds.some(isNamedSoftware);

  function judge({ kind }: ComponentInput<G20ComponentKind>): Judgement {
    // An update or a licence sold anew is as exempt as the software that it belongs to.
    if (kind === 'guncelleme') return onlyUnnamed ? unnamed : software;
    if (kind === 'bakim_destek')
      return {
        treatment: 'vergili',
        reason: 'Güncelleme dışındaki bakım ve destek vergilidir (KDV Genel Uygulama Tebliği II/G-2).',
      };
    if (!isSoftware(kind))
      return {
        treatment: 'vergili',
        reason: 'İstisna yalnız yazılımı kapsar; bu kalem vergilidir.',
      };
    return isNamedSoftware(kind) ? software : unnamed;
  }

  const labelOf = (kind: G20ComponentKind) => G20_COMPONENT_LABELS[kind];
  const components = buildComponents(ctx, date, input.components, judge, labelOf);
  if (components.some(({ kind, treatment }) => kind === 'diger_yazilim' && treatment === 'dogrulanmali'))
    ctx.unverified.push('Diğer yazılımın kanunda sayılan türlerden hangisine girdiği');
  explainComponents(ctx, date, components);
  // finish totals the same components again, so its calculated VAT agrees with the one used in the
  // flow. The refund is a known zero, not a missing figure.
  return finish(ctx, {
    wizard: 'gecici20',
    perspective: 'Satıcı: bölgedeki yazılım şirketi',
    date,
    checks,
    components,
    flow: vatFlow(ctx, input.vat, totals(components).calculatedVat, NO_REFUND),
    refundEvaluation: moneyFigure(ZERO, [], NO_REFUND),
    refundNote: NO_REFUND,
    watch: null,
    documents: ['Satış faturası (istisna dayanağı yazılı)', ...proofsOf(GECICI20_CONDITIONS)],
    refundModule: null,
  });
}
