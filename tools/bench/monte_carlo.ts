import { METHODS, type MethodKey, monteCarlo } from '../../page/report_analysis/figures/monte_carlo';

/** Each method with 10,000 simulations of 1,000 trades, on shares of the balance. */
export async function bench(): Promise<[label: string, milliseconds: number][]> {
  const values = Array.from({ length: 1000 }, (_, at) => Math.sin(at * 7) / 100 + 0.001);
  return (Object.keys(METHODS) as MethodKey[]).map((method) => {
    const start = performance.now();
    monteCarlo(values, { method, sims: 10_000, costPct: 10, start: 10_000 });
    return [`Monte Carlo, ${METHODS[method].label}`, performance.now() - start];
  });
}
