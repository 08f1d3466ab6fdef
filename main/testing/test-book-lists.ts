import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { TestUser } from './test-core.ts';

/** What is asked of every list that comes for the first time, or beside another one, whatever it holds. */
const OF_NEW_LIST = [
  /^Bu (?:sütunlar ilk kez|liste önceki aylardan)[\s\S]*?\nYanlışsa [^\n]*?seçin\. ?/,
  /^(?:Aynı ayların parası[\s\S]*?\nAynıysa [^\n]*?(?:almayın|kaybolur)\. ?)+/,
];
const withoutThose = (text: string): string => OF_NEW_LIST.reduce((left, one) => left.replace(one, ''), text);
const textOf = (doubt: string | { text: string }): string => (typeof doubt === 'string' ? doubt : doubt.text);

/** What is asked, without the rows that may be left out. */
type InWords<Output> = Output extends { doubts: { text: string }[] }
  ? Omit<Output, 'doubts'> & { doubts: string[] }
  : Output;

interface KnowingUser {
  user: TestUser['user'];
  call<Name extends OperationName>(
    name: Name,
    input: OperationInput<Name>,
  ): Promise<InWords<OperationOutput<Name>>>;
}

/** A user who knows as what his lists are read, unless he `asks`: he hears only of what is doubtful in them. */
export function knowingLists(user: TestUser, asks = false): KnowingUser {
  const isHeard = (text: string) => asks || withoutThose(text) !== '';
  function call<Name extends OperationName>(
    name: Name,
    input: OperationInput<Name>,
  ): Promise<InWords<OperationOutput<Name>>>;
  async function call<Name extends OperationName>(name: Name, input: OperationInput<Name>): Promise<unknown> {
    try {
      const output = await user.call(name, input);
      return typeof output === 'object' && output && 'doubts' in output && Array.isArray(output.doubts)
        ? { ...output, doubts: output.doubts.map(textOf).filter(isHeard) }
        : output;
    } catch (error) {
      if (!(error instanceof ZvError) || !error.message || isHeard(error.message)) throw error;
      return user.call(name, { ...input, acceptDoubts: true });
    }
  }
  return { user: user.user, call };
}
