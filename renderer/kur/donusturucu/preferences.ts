/*
 * Keeps the converter's last choices in storage and checks them when they are read back. Fields
 * are checked one by one, so a bad value falls back to its default without costing the others.
 */
import { readStored, writeStored } from '#kit/stored.ts';
import { type ConverterAsset, FX_SIDES, type FxSide, isConverterAsset } from '#shared/kur/converter.ts';

const STORAGE_KEY = 'zv.donusturucu';
/**
 * Applied on reading only; saving does not shorten the text.
 */
const LONGEST_AMOUNT = 40;

export interface ConverterPrefs {
  from: ConverterAsset;
  to: ConverterAsset;
  /** As it was typed. */
  amount: string;
  side: FxSide;
}

export const DEFAULT_CONVERTER_PREFS: ConverterPrefs = {
  from: 'fx:USD',
  to: 'TRY',
  amount: '1.000',
  side: 'forexSelling',
};

/** The choices of last time, each one only while it still makes sense. */
export function readConverterPrefs(stored: unknown): ConverterPrefs {
  // Anything but an object, such as a string or null, becomes an empty object, so that all fields
  // take their defaults.
  const { from, to, amount, side }: Partial<Record<keyof ConverterPrefs, unknown>> =
    typeof stored === 'object' && stored !== null ? stored : {};
  const defaults = DEFAULT_CONVERTER_PREFS;
  return {
    from: isConverterAsset(from) ? from : defaults.from,
    to: isConverterAsset(to) ? to : defaults.to,
    amount: typeof amount === 'string' ? amount.slice(0, LONGEST_AMOUNT) : defaults.amount,
    side: FX_SIDES.find((known) => known === side) ?? defaults.side,
  };
}

export const loadConverterPrefs = (): ConverterPrefs =>
  readConverterPrefs(
    readStored<unknown>(STORAGE_KEY, null, (value): value is unknown => value !== undefined),
  );

export const saveConverterPrefs = (prefs: ConverterPrefs): void => writeStored(STORAGE_KEY, prefs);
