/** One change of the trader's own source: a protection that it lacks, or another value of an input. */
export interface PlanItem {
  id: string;
  priority: 'critical' | 'high' | 'medium';
  title: string;
  category: string;
  desc: string;
  /** The switch's state until the trader uses it. */
  enabled: boolean;
}
