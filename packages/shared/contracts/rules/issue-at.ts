import type { z } from 'zod';

/** Puts a sentence beside a field: the names and list positions that lead to it. */
export const issueAt = (issues: z.RefinementCtx, path: (string | number)[], message: string): void =>
  issues.addIssue({ code: 'custom', path, message });
