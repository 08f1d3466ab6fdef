import type { Treatment, Verdict } from './result.ts';
import type { ImportLineKind, KdvWizard } from './vocabulary.ts';
import type { MachineExemption } from './watch.ts';

interface JudgedPurchase {
  wizard: KdvWizard;
  verdict: Verdict;
  components: readonly { kind: string; treatment: Treatment }[];
}

const IMPORT_EXEMPTIONS: Readonly<Record<ImportLineKind, MachineExemption | null>> = {
  yeni_makine: 'm13',
  belge_kapsami: 'd13',
  diger: null,
};

/** Under which article a part of a purchase or import is free of tax; none for what isn't. */
export const exemptionOf = (
  wizard: KdvWizard,
  { kind, treatment }: JudgedPurchase['components'][number],
): MachineExemption | null => {
  if (treatment === 'vergili') return null;
  if (wizard === 'm13' || wizard === 'd13') return wizard;
  return wizard === 'ithalat'
    ? (Object.entries(IMPORT_EXEMPTIONS).find(([of]) => of === kind)?.[1] ?? null)
    : null;
};

/** Under which articles the machines of a result have to stay with their buyer; none when there is nothing to watch. */
export function watchedExemptions({ wizard, verdict, components }: JudgedPurchase): MachineExemption[] {
  if (wizard === 'm13' || wizard === 'd13') return verdict === 'kapsam_disi' ? [] : [wizard];
  return [...new Set(components.flatMap((component) => exemptionOf(wizard, component) ?? []))];
}

/** Whether machines are kept with a result. A purchase that was found taxable may name its own, unwatched. */
export const takesMachines = (purchase: JudgedPurchase): boolean =>
  purchase.wizard === 'm13' || purchase.wizard === 'd13' || watchedExemptions(purchase).length > 0;
