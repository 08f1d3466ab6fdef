/*
 * Binds the shared file tab props to the TÜBİTAK detail and targets.
 */
import type { TkdDetay } from '#shared/contracts/tesvik/tubitak/views.ts';
import type { TkdTarget } from '#shared/tesvik/tubitak/codes.ts';
import type { FileTab } from '../dosya/tab.ts';

export type TabProps = FileTab<TkdDetay, TkdTarget>;
