/**
 * Maps the trial screens to their routes; `as const` keeps the literal types.
 */
export const TRIAL_ROUTES = {
  creditTrial: '/karar/kredi-denemesi',
  earlySettlement: '/karar/erken-kapama',
  saleFinancing: '/karar/satis-finansman',
} as const;
