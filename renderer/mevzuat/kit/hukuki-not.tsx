import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';

/** Stands below every text of the law. */
export const HukukiNot = () => <Disclaimer text={MEVZUAT_HUKUKI_NOT} />;
