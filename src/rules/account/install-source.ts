/**
 * The members of the attribution data that the support team sees in the chat, with the labels that they have there. Some of
 * these are misspelled and have to stay so.
 */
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
  /** Stored with the new garage. Empty if there is no attribution data. */
  remark: string;
  shown: Record<string, string>;
}

/** From which campaign and medium the user has installed the app. */
export function installSource(attribution: string | null): InstallSource {
  const data = read(attribution);
  const remark = [data['campaign'], data['media_source'], data['af_status']].filter(Boolean).join(',');
  const shown = Object.entries(SHOWN).map(([name, title]) => [title, String(data[name] ?? '')]);
  return { remark, shown: Object.fromEntries(shown.filter(([, value]) => value)) as Record<string, string> };
}

type AttributionData = Record<string, string | number | boolean | null>;

function read(attribution: string | null): AttributionData {
  try {
    return (JSON.parse(attribution ?? '{}') as { data?: AttributionData }).data ?? {};
  } catch {
    return {};
  }
}
