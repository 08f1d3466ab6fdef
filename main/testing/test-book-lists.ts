import { ZvError } from '#shared/errors/zv-error.ts';
import type { TestUser } from './test-core.ts';

/** What is asked of every list that comes for the first time, whatever it holds. */
const OF_NEW_LIST = /^Bu (?:sütunlar ilk kez|liste önceki aylardan)/;
const ENDS_AS_READ = /\nYanlışsa Geri’ye [^\n]*yeniden seçin\.$/;

/** A user who knows as what his lists are read: he hears only of what is doubtful in them. */
export function knowingLists(user: TestUser): TestUser {
  return {
    user: user.user,
    async call(name, input) {
      try {
        const output = await user.call(name, input);
        return typeof output === 'object' && output && 'doubts' in output && Array.isArray(output.doubts)
          ? { ...output, doubts: output.doubts.filter((doubt) => !OF_NEW_LIST.test(doubt)) }
          : output;
      } catch (error) {
        const isAlone =
          error instanceof ZvError && OF_NEW_LIST.test(error.message) && ENDS_AS_READ.test(error.message);
        if (!isAlone) throw error;
        return user.call(name, { ...input, acceptDoubts: true });
      }
    },
  };
}
