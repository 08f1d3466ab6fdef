import { vknBicimiOf } from '../../belge/levha/tablo.ts';
import { typeInTitle } from '../../sirket/companies/title-type.ts';
import { foldChars } from '../../text/folding.ts';

/** "Ali As" may be a person. */
const MAY_BE_SURNAME = /^\S+ (?:\S+ )?as\.?$/;

/**
 * A firm's tax and identity numbers, the first of them its own. An identity number beside a company's title is its
 * manager's, who may have other companies too: under it they would all be one.
 */
export function firmNumbers(unvan: string | null, numbers: readonly (string | null)[]) {
  const read = numbers.flatMap((number) => vknBicimiOf(number) ?? []);
  const isCompany = typeInTitle(unvan) && !MAY_BE_SURNAME.test(foldChars(unvan ?? '').trim());
  return isCompany ? read.filter(({ tur }) => tur === 'VKN') : read;
}
