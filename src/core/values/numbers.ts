// Arithmetic that the platform lacks.

export const clamp = (value: number, low: number, high: number): number => Math.max(low, Math.min(high, value));

export const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);
