type Measured = Record<'value' | 'numeratorValue' | 'denominatorValue', unknown>;

/** Closed books tell no sales: what was found with open ones isn't solved by that. Without a debt there is no ratio to it. */
export const isUntold = ({ value, numeratorValue, denominatorValue }: Measured): boolean =>
  value === null && (numeratorValue === null || denominatorValue === null);
