/*
 * Turns stored centre and period rows into objects for use outside the store, with lists and JSON
 * parsed.
 */
import { argeIndVergiGirdisiSchema } from '#shared/contracts/tesvik/arge/periods.ts';
import { ARGE_IND_STAFF_ROLES } from '#shared/tesvik/arge/records.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { ArgeCenterRow, ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';

export const centerDto = (center: ArgeCenterRow) => {
  const roles = center.minimumRoles?.split(',') ?? [];
  // Roles come out in the order of the fixed list; a stored name that isn't in it is dropped.
  return { ...center, minimumRoles: ARGE_IND_STAFF_ROLES.filter((role) => roles.includes(role)) };
};

export const periodDto = ({ taxInputJson, resultJson: _, ...period }: ArgePeriodRow) => ({
  ...period,
  taxInput: taxInputJson ? argeIndVergiGirdisiSchema.parse(parseJson(taxInputJson)) : null,
});
