import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../router/context.ts';
import type { ServiceDeps } from '../service-deps.ts';

/** While the temporary company is selected a call writes into its database, which goes when it is left. */
export function assertLasting({ handle }: HandlerContext, { database }: Pick<ServiceDeps, 'database'>): void {
  if (handle !== database)
    throw new ZvError(
      'DOGRULAMA',
      'Geçici şirket seçiliyken bu ayar saklanamaz. Üst çubuktan kayıtlı bir şirket seçip yeniden deneyin.',
    );
}
