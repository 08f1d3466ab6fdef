import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../router/context.ts';

/** A backup holds every company: whoever can't reach them all may neither carry one away nor put one in place. */
export function assertAllCompanies({ scope }: HandlerContext): void {
  if (!scope.all)
    throw new ZvError(
      'YETKI_YOK',
      'Yedek bütün şirketlerin verisini içerir; bu işlemi yalnız tüm şirketlere erişimi olan kullanıcılar yapabilir.',
    );
}

/** The log's note on a deleted company, as those may read it who never had that company. */
export const withoutCompanyCode = (message: string | null): string | null =>
  message?.replace(/^Şirket \(.*\) verileriyle/, 'Bir şirket verileriyle') ?? null;
