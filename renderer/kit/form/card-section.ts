export { Card as CardSection } from '../fields/card.tsx';
