/*
 * Binds the shared file tab props to the KOSGEB view and targets.
 */
import type { KosDetay } from '#shared/contracts/tesvik/kosgeb/views.ts';
import type { KosTarget } from '#shared/tesvik/kosgeb/codes.ts';
import type { FileTab } from '../dosya/tab.ts';

export type TabProps = FileTab<KosDetay, KosTarget>;
