/*
 * Turns a wizard's input into the form its evaluator expects and hands back the evaluator's
 * result. Amounts in minor units go through minorToLira, null labels become undefined, and the day
 * is filled in for the wizards that take one. The `wizard` field selects the branch and narrows
 * the input's type within it; no tax is worked out here.
 */
import { minorToLira } from '../../../money/minor.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import type { VatBlock } from './calculation.ts';
import { evaluateGecici20 } from './gecici20.ts';
import { evaluateIthalat } from './import.ts';
import type { KdvWizardInput } from './input.ts';
import { evaluate13d, evaluate13m } from './machines.ts';
import type { KdvWizardResult } from './result.ts';
import { evaluateHizmetIhracati } from './service-export.ts';

/**
 * Typed after the m13 input but also called for gecici20, d13 and hizmet_ihracati, so their VAT
 * blocks have to keep the same four fields.
 */
const vatOf = (vat: Extract<KdvWizardInput, { wizard: 'm13' }>['vat']): VatBlock => ({
  loadedDirect: minorToLira(vat.loadedDirectMinor),
  loadedShared: minorToLira(vat.loadedSharedMinor),
  otherCalculatedVat: minorToLira(vat.otherCalculatedVatMinor),
  carriedIn: minorToLira(vat.carriedInMinor),
});

/**
 * Both fields are taken out before the spread, so the minor amount doesn't travel on beside the
 * converted one; the rest passes through as it is.
 */
const componentOf = <Part extends { label: string | null; amountMinor: number | null }>({
  amountMinor,
  label,
  ...part
}: Part) => ({ ...part, label: label ?? undefined, amount: minorToLira(amountMinor) });

/** Runs the wizard that the input names; `today` counts where the input names no day of its own. */
export function evaluateKdvInput(input: KdvWizardInput, set: ParameterSet, today: string): KdvWizardResult {
  switch (input.wizard) {
    case 'gecici20':
      return evaluateGecici20(
        { ...input, components: input.components.map(componentOf), vat: vatOf(input.vat) },
        set,
      );
    case 'm13':
      return evaluate13m(
        {
          ...input,
          today: input.today ?? today,
          newAmount: minorToLira(input.newAmountMinor),
          usedAmount: minorToLira(input.usedAmountMinor),
          outOfScopeAmount: minorToLira(input.outOfScopeAmountMinor),
          vat: vatOf(input.vat),
        },
        set,
      );
    case 'd13':
      return evaluate13d(
        {
          ...input,
          today: input.today ?? today,
          machineAmount: minorToLira(input.machineAmountMinor),
          softwareAmount: minorToLira(input.softwareAmountMinor),
          outOfListAmount: minorToLira(input.outOfListAmountMinor),
          vat: vatOf(input.vat),
        },
        set,
      );
    case 'hizmet_ihracati':
      return evaluateHizmetIhracati(
        { ...input, components: input.components.map(componentOf), vat: vatOf(input.vat) },
        set,
      );
    // The one branch that takes `today` straight from the caller, with no day of the input's own
    // to prefer, and that converts no VAT block.
    case 'ithalat':
      return evaluateIthalat(
        {
          ...input,
          today,
          lines: input.lines.map(({ vatBaseMinor, label, ...line }) => ({
            ...line,
            label: label ?? undefined,
            vatBase: minorToLira(vatBaseMinor),
          })),
        },
        set,
      );
  }
}
