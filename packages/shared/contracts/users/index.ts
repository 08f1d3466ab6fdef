/*
 * Joins the contract lists of the four user areas into one typed list, sign-in first.
 */
import { authContracts } from './auth.ts';
import { ikifaktorContracts } from './ikifaktor.ts';
import { kurtarmaContracts } from './kurtarma.ts';
import { userContracts } from './users.ts';

export const usersOperations = [
  ...authContracts,
  ...userContracts,
  ...ikifaktorContracts,
  ...kurtarmaContracts,
] as const;
