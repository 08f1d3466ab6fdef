import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { readDecimal } from '#shared/text/display.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { amountField } from '#shared/vergi/hesap/inputs.ts';
import type { YazilanGirdi } from '#shared/vergi/requests.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { Input } from './conversion.ts';
import type { Field, Values } from './fields.ts';
import type { Portfolio } from './use-portfolio.ts';

/** Something that the program knows; `take` gives the fields that "Forma al" changes. */
export interface Offer {
  label: string;
  figure?: FigureDto | null;
  detail?: string;
  take?(values: Values): Values;
}

export interface ToolForm {
  fields: readonly Field[];
  /** How the tool works, in a sentence or two above its form. */
  note?: string;
  /** Another tool that works out what this one only takes. */
  related?: { arac: VergiAraci; text: string };
  /** What a new form starts with: the top bar's year and month, today, and the last day of the fiscal year. */
  blank(yil: number, today: string, month: string, yearEnd: string): Input;
  /** Dated in a year whose legal values the program carries. */
  sample: Input;
  /** A tool without it asks for no suggestions. */
  offers?(oneriler: VergiOnerileri, values: Values, portfolio?: Portfolio): Offer[];
  /** Its sections are shown one after the other. */
  wizard?: boolean;
  /** For an input whose fields aren't quite the form's. */
  toInput?(typed: Input): Input;
  fromInput?(input: Input): Input;
  /** The title under which it is saved, where the tool’s name and the period say too little. */
  subject?(input: Input): string | undefined;
}

export function moneyText({ value }: FigureDto): string {
  const amount = readDecimal(value);
  return amount ? minorToMoneyText(decimalToMinor(amount)) : '';
}

/** For suggestions whose keys are the names of the form's amounts. */
export const amountOffers = ({ alanlar, run }: VergiOnerileri): Offer[] =>
  alanlar.map(({ key, label, figure }) => ({
    label,
    figure,
    take: () => ({ [amountField(key)]: moneyText(figure), kaynakRunId: run?.id }),
  }));

/** A form whose sample is checked against its tool's input. */
export type FormOf<Arac extends VergiAraci> = ToolForm & { sample: YazilanGirdi<Arac> };
