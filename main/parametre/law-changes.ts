import type { parametreGerekcesi, parametreGuncellendiIsaretle } from '../mevzuat/esleme/parameter-marks.ts';
import { provided } from '../runtime/provided.ts';

/** What the tracked legislation says of single legal values. */
export const lawChanges = provided<{
  settle: typeof parametreGuncellendiIsaretle;
  reasons: typeof parametreGerekcesi;
}>('mevzuat değişiklikleri');
