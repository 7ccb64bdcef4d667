/** What the support team reads in the chat, by the names of the phone's install kit. Some are spelt so there. */
const SHOWN: Record<string, string> = {
  af_message: 'af_message',
  af_status: 'AF_status',
  install_time: 'Install_time',
  media_source: 'Media_source',
  orig_cost: 'Orig_Cost',
  advertising_id: 'Advertising_id',
  is_first_launch: 'Is_first_launch',
  af_click_lookback: 'Clicl_lookback',
  cost_cents_USD: 'Cost_center_USD',
  iscache: 'Is_catch',
  click_time: 'Click_time',
  campaign: 'Campaign',
  af_force_dp: 'AF_force_dp',
};

export interface InstallSource {
  /** Kept with the new garage; empty when the kit knows nothing. */
  remark: string;
  shown: Record<string, string>;
}

/** How somebody came to install the app: by which campaign and medium. */
export function installSource(attribution: string | null): InstallSource {
  const existing = read(attribution);
  const remark = [existing['campaign'], existing['media_source'], existing['af_status']].filter(Boolean).join(',');
  const shown = Object.entries(SHOWN).map(([name, title]) => [title, String(existing[name] ?? '')]);
  return { remark, shown: Object.fromEntries(shown.filter(([, value]) => value)) as Record<string, string> };
}

type Known = Record<string, string | number | boolean | null>;

function read(attribution: string | null): Known {
  try {
    return (JSON.parse(attribution ?? '{}') as { data?: Known }).data ?? {};
  } catch {
    return {};
  }
}
