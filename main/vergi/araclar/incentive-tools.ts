import type { HandlerContext } from '../../router/context.ts';
import { provided } from '../../runtime/provided.ts';
import type { indirimliKvHesapla, tesvik } from '../../tesvik/yatirim/katki/tax-tools.ts';

export type ToolContext = Pick<HandlerContext, 'db' | 'assertCompanyAccess'>;

/** The tools that start from the records of incentive certificates. */
export const incentiveTools = provided<{
  tesvik: typeof tesvik;
  indirimliKv: typeof indirimliKvHesapla;
}>('teşvik belgesinden başlayan vergi araçları');
