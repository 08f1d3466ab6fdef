import type { OperationInput } from '#shared/contracts/registry.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { suggestCompanyCode, takenCodes } from '#shared/kaynak/company-code.ts';
import { toTurkishUpper } from '#shared/text/folding.ts';
import { call } from '../../app/api/call.ts';

const MOST_ATTEMPTS = 5;

/** Why a firm's books aren't added: a new card would be its second. */
export const formerCompanySentence = (name: string, status: 'kapali' | 'arsiv'): string =>
  status === 'kapali'
    ? `${name} şirketi kapalı; kaynak eklemek için önce Veri > Şirketler ekranından yeniden etkinleştirin.`
    : `${name} şirketi arşivde; kaynak eklemek için önce Veri > Şirketler ekranından arşivden çıkarın.`;

/** Opens a company's card. A code of a company that the user doesn't see gives way to the next free one. */
export async function openCompany(input: OperationInput<'companies.create'>) {
  let code = toTurkishUpper(input.code);
  const taken = takenCodes(await call('companies.list', { includeArchived: true }));
  const isSeen = taken.has(code);
  for (let attempt = 1; ; attempt++) {
    try {
      return await call('companies.create', { ...input, code });
    } catch (error) {
      const isTaken = fieldIssuesOf(error).some(({ path }) => path === 'code');
      if (!isTaken || isSeen || attempt === MOST_ATTEMPTS) throw error;
      taken.add(code);
      code = suggestCompanyCode(input.code, taken);
    }
  }
}
