/** For the window and for reports while no brand is stored. */
export const DEFAULT_BRAND = { name: 'Zevra', color: '#0F2A47' } as const;
