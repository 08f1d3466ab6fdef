// Stored records as their calculators take them.
import type { ProfileInput } from '#shared/tesvik/ihracat/profile.ts';
import type { ServiceInput } from '#shared/tesvik/ihracat/service.ts';
import type { IntlInput, SupportInput } from '#shared/tesvik/ihracat/supports.ts';
import type { ihracIntlProjects, ihracProfiles, ihracServiceExports } from '../../db/schema/index.ts';
import type { IhracSupportRow } from '../../db/stores/tesvik/ihracat/records.ts';

/**
 * These hand back the same object, not a copy, so a caller must not change it. Their use is the
 * return type: when a column no longer fits what a calculator takes, the type error appears here
 * and not inside the calculation.
 */
export const serviceInput = (row: typeof ihracServiceExports.$inferSelect): ServiceInput => row;
export const supportInput = (support: IhracSupportRow): SupportInput => support;
export const intlInput = (project: typeof ihracIntlProjects.$inferSelect): IntlInput => project;
export const profileInput = (profile: typeof ihracProfiles.$inferSelect): ProfileInput => profile;
