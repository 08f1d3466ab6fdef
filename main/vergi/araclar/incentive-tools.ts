/*
 * Gathers the signatures of the incentive functions under one typed object for the tax tools. The
 * imports of those functions are types and vanish at run time, so this module does not load
 * theirs. Because the members are taken with typeof, a changed signature reaches the users of this
 * object at compile time.
 */
import type { HandlerContext } from '../../router/context.ts';
import { provided } from '../../runtime/provided.ts';
import type { yatirimciIndirimi } from '../../tesvik/girisim/year-deduction.ts';
import type { patentIstisnasi } from '../../tesvik/girisim/year-exemption.ts';
import type { hizmetIhracatiIndirimi } from '../../tesvik/ihracat/service-view.ts';
import type { teknokentIstisnasi, teknokentZarari } from '../../tesvik/teknokent/exemption/year-exemption.ts';
import type { acikIndirimler } from '../../tesvik/yatirim/katki/open-reliefs.ts';
import type { indirimliKvHesapla, tesvik } from '../../tesvik/yatirim/katki/tax-tools.ts';
import type { kesinArgeIndirimi, yilinKatkisi } from '../../tesvik/yatirim/katki/year-results.ts';

export type ToolContext = Pick<HandlerContext, 'db' | 'assertCompanyAccess'>;

/** The tools that start from the records of incentive certificates, and what incentives take off a year's tax. */
export const incentiveTools = provided<{
  tesvik: typeof tesvik;
  /**
   * The one key that differs from its function's name; callers use the shorter form.
   */
  indirimliKv: typeof indirimliKvHesapla;
  acikIndirimler: typeof acikIndirimler;
  hizmetIhracatiIndirimi: typeof hizmetIhracatiIndirimi;
  kesinArgeIndirimi: typeof kesinArgeIndirimi;
  patentIstisnasi: typeof patentIstisnasi;
  teknokentIstisnasi: typeof teknokentIstisnasi;
  teknokentZarari: typeof teknokentZarari;
  yatirimciIndirimi: typeof yatirimciIndirimi;
  yilinKatkisi: typeof yilinKatkisi;
}>('teşvik belgesinden başlayan vergi araçları');
