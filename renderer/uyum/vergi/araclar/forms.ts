/*
 * Gathers the tax tool forms from their modules into one lookup keyed by tool.
 */
import type { VergiAraci } from '#shared/vergi/tools.ts';
import type { ToolForm } from '../form/tool-form.ts';
import { binekOto, damga, mtv } from './duties.ts';
import { indirimliKv, tesvik } from './incentives.ts';
import { geciciVergi, gelir, kurumlar } from './income-taxes.ts';
import { adat, finansman, transferFiyat } from './related-parties.ts';
import { amortisman, reeskont, yenidenDegerleme } from './valuation.ts';
import { kdv, kdvIade, makbuz } from './vat.ts';

/**
 * A tool in VergiAraci without a form is a type error here. The shorthand entries require each
 * imported name to equal its tool's key.
 */
export const TOOL_FORMS: Readonly<Record<VergiAraci, ToolForm>> = {
  kurumlar,
  gelir,
  kdv,
  damga,
  mtv,
  yenidenDegerleme,
  finansman,
  binekOto,
  tesvik,
  makbuz,
  adat,
  geciciVergi,
  kdvIade,
  amortisman,
  reeskont,
  transferFiyat,
  indirimliKv,
};
