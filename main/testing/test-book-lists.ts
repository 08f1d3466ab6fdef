import { ZvError } from '#shared/errors/zv-error.ts';
import type { TestUser } from './test-core.ts';

/** What is asked of every list that comes for the first time, or beside another one, whatever it holds. */
const OF_NEW_LIST = [
  /^Bu (?:sütunlar ilk kez|liste önceki aylardan)[\s\S]*?\nYanlışsa [^\n]*?yeniden seçin\. ?/,
  /^Aynı ayların parası[\s\S]*?\nAynıysa [^\n]*?iptal edin\. ?/,
];
const withoutThose = (text: string): string => OF_NEW_LIST.reduce((left, one) => left.replace(one, ''), text);

/** A user who knows as what his lists are read: he hears only of what is doubtful in them. */
export function knowingLists(user: TestUser): TestUser {
  return {
    user: user.user,
    async call(name, input) {
      try {
        const output = await user.call(name, input);
        return typeof output === 'object' && output && 'doubts' in output && Array.isArray(output.doubts)
          ? { ...output, doubts: output.doubts.filter(withoutThose) }
          : output;
      } catch (error) {
        if (!(error instanceof ZvError) || !error.message || withoutThose(error.message)) throw error;
        return user.call(name, { ...input, acceptDoubts: true });
      }
    },
  };
}
