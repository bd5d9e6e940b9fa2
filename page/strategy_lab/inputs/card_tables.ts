/** Which setting of the Lab's engine each input of a card fills. A path such as "tf_sl.M15" leads into a record. */
import { TIMEFRAMES } from '../../it_config/cards/model';

export type Pair = readonly [input: string, path: string];

const pairs = (table: Record<string, string>): Pair[] => Object.entries(table);

/** Families of inputs that end in a timeframe. */
const perTimeframe = (families: Record<string, string>, tfs: readonly string[] = TIMEFRAMES): Pair[] =>
  tfs.flatMap((tf) => pairs(families).map(([input, path]): Pair => [`${input}_${tf}`, `${path}.${tf}`]));

const SHARED = pairs({
  Inp_V3_RK_RiskPct: 'risk_pct',
  Inp_V3_EN_CooldownBars: 'cooldown_bars',
  Inp_V3_EN_MaxPerTF: 'max_per_tf',
  Inp_GOV_MaxDD_Enable: 'gov_maxdd_enable',
  Inp_GOV_MaxDD_Pct: 'gov_maxdd_pct',
});

const TRAIL = pairs({
  Inp_TrailMode: 'trail_mode',
  Inp_TrailSide: 'trail_side',
  Inp_TrailAct_K: 'trail_act_k',
  Inp_TrailDst_K: 'trail_dst_k',
  TrailingActivatePts: 'trail_act_pts',
  TrailingDistancePts: 'trail_dst_pts',
});

const PHASES = pairs({
  Inp_V3_PH_AdxFloor: 'ph_adx_floor',
  Inp_V3_PH_ExtendATR: 'ph_extend_atr',
  Inp_V3_PH_HistSlopeCut: 'ph_hist_slope_cut',
  Inp_V3_PH_StochExtreme: 'ph_stoch_extreme',
});

const lowerCased = (input: string, path: string): Pair[] =>
  TIMEFRAMES.map((tf) => [`${input}_${tf}`, `${path}_${tf.toLowerCase()}`]);

export const V3_INPUTS: readonly Pair[] = [
  ...SHARED,
  ...pairs({
    Inp_V3_EN_ConfThreshold: 'conf_threshold',
    Inp_V3_EN_AllowMature: 'allow_mature',
    Inp_V3_EN_PatternGate: 'pattern_gate',
    Inp_V3_EN_MaxSpread: 'max_spread',
    Inp_V3_ChopVeto: 'chop_veto',
    Inp_V3_EN_RequireStructSL: 'require_struct_sl',
    Inp_V3_EN_ReqHi2Mom: 'req_hi2_mom',
    Inp_V3_EN_LimitEntry: 'limit_entry',
    Inp_V3_EN_LimitRetraceATR: 'limit_retrace_atr',
    Inp_V3_EN_LimitExpiryBars: 'limit_expiry_bars',
  }),
  ...PHASES,
  ...pairs({
    Inp_V3_CF_VetoNet: 'cf_veto_net',
    Inp_V3_CF_VolPen: 'cf_vol_pen',
    Inp_V3_RK_MinSL_ATR: 'rk_min_sl_atr',
    Inp_V3_RK_MaxSL_ATR: 'rk_max_sl_atr',
    Inp_V3_RK_AtrSL_ATR: 'rk_atr_sl_atr',
    Inp_V3_RK_MinRR: 'rk_min_rr',
    Inp_V3_RK_TpR: 'rk_tp_r',
    Inp_V3_TI_MAEAbortFrac: 'ti_mae_abort_frac',
    Inp_V3_TI_LockTrigFrac: 'ti_lock_trig_frac',
    Inp_V3_TI_LockFrac: 'ti_lock_frac',
    Inp_GOV_ReducePct: 'gov_reduce_pct',
    Inp_GOV_HaltPct: 'gov_halt_pct',
    Inp_GOV_ReduceMult: 'gov_reduce_mult',
    Inp_GOV_MinHaltHours: 'gov_min_halt_hours',
    Inp_GOV_TF_LossRun: 'gov_lossrun',
    Inp_GOV_ReengageFrac: 'gov_reengage_frac',
    Inp_V3_TI_BEProgress: 'ti_be_progress',
    Inp_V3_TI_BEEqPct: 'ti_be_eqpct',
    Inp_V3_TI_TrailBufATR: 'ti_trailbuf_atr',
    Inp_V3_TI_PhaseExit: 'ti_phase_exit',
    Inp_V3_TI_TimeStopBars: 'ti_timestop',
  }),
  ...lowerCased('Inp_V3_TF_Enable', 'tf_en'),
  ...pairs({
    Inp_V3R1_On: 'v3r1_on',
    Inp_V3R1_NoEntryFromHr: 'v3r1_hr_from',
    Inp_V3R1_NoEntryToHr: 'v3r1_hr_to',
    Inp_V3R1_Hi2HistMaxATR: 'v3r1_hi2_hist_max_atr',
    Inp_V3R1_M5ScoreMax: 'v3r1_m5_score_max',
    Inp_V3R1_SellBelowH4: 'v3r1_sell_below_h4',
    Inp_V3R1_H4LinePeriod: 'v3r1_h4_line_period',
    Inp_V3_TI_BEOffsetFrac: 'ti_be_off_frac',
    Inp_V3_BRK_PreSec: 'brk_pre_sec',
    Inp_V3_BRK_PostSec: 'brk_post_sec',
    Inp_V3_BRK_WidenR: 'brk_widen_r',
    Inp_V3_BRK_NoEntry: 'brk_no_entry',
    Inp_V3_BRK_GapSec: 'brk_gap_sec',
    UseTrailingStop: 'use_trailing_stop',
  }),
  ...TRAIL,
  ...lowerCased('Inp_Trail', 'trail'),
  ...pairs({
    Inp_V3_MAEAbortFrac: 'mae_abort_frac',
    Inp_V3_MAEChopOnly: 'mae_chop_only',
    Inp_V3_MAEBoxN: 'mae_box_n',
    Inp_V3_MAEBoxRatio: 'mae_box_ratio',
  }),
];

/** The switch of the panel that holds all inputs named BRK. */
export const V3_PROTECTION = 'Inp_V3_BRK_Virtual';

export const V4_INPUTS: readonly Pair[] = [
  ...SHARED,
  ...perTimeframe({
    Inp_MTF_En: 'tf_en',
    Inp_MTF_Arch: 'tf_arch',
    Inp_MTF_ADX: 'tf_adx',
    Inp_MTF_SL: 'tf_sl',
    Inp_MTF_RR: 'tf_rr',
  }),
  ...pairs({ Inp_V3_MTF_DonchN: 'donch_n', Inp_V3_MTF_DIF_Enable: 'dif_enable', Inp_V3_MTF_DIF_Bars: 'dif_bars' }),
  ...perTimeframe({ Inp_MTF_DIF: 'dif_tf' }),
  ...pairs({ Inp_V3_MTF_HTFDI_Enable: 'htfdi_enable', Inp_V3_MTF_HTFDI_Hist: 'htfdi_hist' }),
  ...perTimeframe({ Inp_MTF_HTFDI: 'htfdi_tf' }),
  ...pairs({ Inp_V3_MTF_BBC_Enable: 'bbc_enable', Inp_V3_MTF_BBC_Mode: 'bbc_mode' }),
  ...perTimeframe({ Inp_MTF_BBC: 'bbc_tf' }),
  ...pairs({ Inp_V3_MTF_ASV_Enable: 'asv_enable', Inp_V3_MTF_ASV_Thresh: 'asv_thresh' }),
  ...perTimeframe({ Inp_MTF_ASV: 'asv_tf' }),
  ...pairs({
    Inp_V3_MTF_EqBrake_Mode: 'brake_mode',
    Inp_V3_MTF_EqBrake_Pct: 'brake_pct',
    Inp_GOV_ReducePct: 'gov_reduce_pct',
    Inp_GOV_HaltPct: 'gov_halt_pct',
    Inp_GOV_TF_LossRun: 'gov_lossrun',
    Inp_GOV_ShadowMinN: 'gov_shadow_min_n',
    Inp_GOV_ReengageFrac: 'gov_reengage_frac',
    Inp_GOV_UnpinMode: 'gov_unpin_mode',
    Inp_GOV_UnpinPnl: 'gov_unpin_pnl',
    Inp_GOV_HaltAnchor: 'gov_halt_anchor',
    Inp_GOV_HaltStepPct: 'gov_halt_step_pct',
    Inp_GOV_ReengageNonNeg: 'gov_reengage_nonneg',
    Inp_GOV_ReengageMinR: 'gov_reengage_min_r',
    Inp_V3_PHG_Enable: 'phg_enable',
    Inp_V3_PHG_DirAgree: 'phg_diragree',
    Inp_V3_PHG_Mask: 'phg_mask',
  }),
  ...perTimeframe({ Inp_V3_PHG_Mask: 'phg_mask_tf' }),
  ...PHASES,
  ...pairs({
    Inp_V3_MTF_TI_BE: 'ti_be',
    Inp_V3_MTF_TI_Lock: 'ti_lock',
    Inp_V3_TI_LockTrigFrac: 'ti_lock_trig',
    Inp_V3_TI_LockFrac: 'ti_lock_frac',
    UseTrailingStop: 'trail_enable',
  }),
  ...TRAIL,
  ...perTimeframe({ Inp_Trail: 'trail_tf' }),
  ...pairs({ Inp_OpenGuard_Min: 'open_guard_min', Inp_OVS_On: 'open_vstop' }),
  ...perTimeframe({ Inp_TrailAct_K: 'trail_act_k_tf', Inp_TrailDst_K: 'trail_dst_k_tf' }),
  ...pairs({
    Inp_XB_M5_Enable: 'xb_en.M5',
    Inp_XB_M15_Enable: 'xb_en.M15',
    Inp_XB_StochFloor: 'xb_stoch_floor',
    Inp_XB_SQZ_Enable: 'xb_sqz_enable',
    Inp_XB_SQZ_BoxN: 'xb_sqz_boxn',
    Inp_XB_SQZ_Ratio: 'xb_sqz_ratio',
    Inp_MTF_SQZ_Enable: 'mtf_sqz_enable',
  }),
  ...perTimeframe({ Inp_MTF_SQZ: 'mtf_sqz_tf' }),
  ...pairs({ Inp_MTF_SQZ_BoxN: 'mtf_sqz_boxn', Inp_MTF_SQZ_Ratio: 'mtf_sqz_ratio' }),
];

type Guard = readonly [timeframe: string, feature: string, side: 'BUY' | 'SELL', level: number];

/** What the extreme-entry guard of each v4 book refuses: buys from a level up, sells from a level down. */
export const V4_GUARDS: Record<string, readonly Guard[]> = {
  M5: [
    ['M15', 'CCI', 'BUY', 161.33645915533302],
    ['M30', 'AROON_UP', 'SELL', 0],
  ],
  M15: [
    ['H1', 'AROON_UP', 'BUY', 71.42857142857143],
    ['M5', 'NDI_neg', 'SELL', -26.612579303031133],
  ],
  M30: [
    ['H1', 'AROON_DN_neg', 'BUY', 0],
    ['H1', 'PDI', 'SELL', 7.100704302714078],
    ['M30', 'STOCHK', 'SELL', 18.963],
  ],
  H1: [
    ['H1', 'SWINGDIST', 'BUY', 8.718891970373681],
    ['H1', 'PDI', 'SELL', 6.635999331918685],
  ],
};

/** Inputs that the Lab's v5 does not have, such as the magic number. It knows all others by their names on the card. */
export const V5_SKIPPED = [
  'MagicNumber',
  'W4_StrictSymbolGuard',
  'W4_MaxStopPctOfPrice',
  'HaltAfterRejects',
  'MaxSpreadPctOfStop',
  'MaxPositionsPerSide',
];
