/*
 * Joins the contract lists of the company area into one tuple; a new procedure gets in by being
 * added to the list of its own file, and `as const` keeps each contract's exact type.
 */
import { archivingContracts } from './archiving.ts';
import { companyContracts } from './companies.ts';
import { companyPurgeContracts } from './company-purge.ts';
import { geciciContracts } from './gecici.ts';
import { kurulumContracts } from './kurulum.ts';
import { sektorContracts } from './nace.ts';
import { ornekContracts } from './ornek.ts';
import { periodContracts } from './periods.ts';

export const sirketOperations = [
  ...sektorContracts,
  ...companyContracts,
  ...companyPurgeContracts,
  ...periodContracts,
  ...archivingContracts,
  ...kurulumContracts,
  ...ornekContracts,
  ...geciciContracts,
] as const;
