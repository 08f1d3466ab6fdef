/*
 * Joins the contract lists of the areas into one tuple. `as const` keeps the exact type of each
 * contract; one left out of its area's list is missing here too.
 */
import { arsivContracts } from './arsiv.ts';
import { denetimContracts } from './audit-trail.ts';
import { fabrikaSifirlaContracts } from './fabrika-sifirla.ts';
import { guncellemeContracts } from './guncelleme.ts';
import { interfaceContracts } from './interface.ts';
import { islerContracts } from './isler.ts';
import { systemContracts } from './system.ts';

export const yonetimOperations = [
  ...interfaceContracts,
  ...systemContracts,
  ...arsivContracts,
  ...denetimContracts,
  ...guncellemeContracts,
  ...fabrikaSifirlaContracts,
  ...islerContracts,
] as const;
