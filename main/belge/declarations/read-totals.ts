import type { beyannameAyristir } from '#shared/beyanname/reading/read-declaration.ts';
import { provided } from '../../runtime/provided.ts';

/** The reader of a printed tax return, by which its record is also filled when a user picks the file. */
export const declarationReader = provided<{ read: typeof beyannameAyristir }>('beyanname okuma');
