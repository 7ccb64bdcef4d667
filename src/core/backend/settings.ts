/** What differs from one installation to the next. An outside service whose setting is empty isn't loaded. */
export const settings = {
  BASE_URL: `${globalThis.location?.origin ?? ''}/api/`,
  APP_VERSION: '3.13.3',
  /** The web portal; empty while there is none. */
  APP_URL: '',
  /** The development portal's dashboard. */
  DEPLOYED_URL: '',
  IS_DEV: false,
  /** Pictures of the map: "https://tiles.example/{z}/{x}/{y}.png", and whom its owner wants named on it. */
  MAP_TILES: '',
  MAP_ATTRIBUTION: '',
  /** Finds places by their text, and the address of a place: a service with the requests of Nominatim. Ends in "/". */
  PLACE_SEARCH_URL: '',
  TRACKER_ID: '',
  CHAT_SITE_ID: '',
  PIXEL_ID: '',
  /** The script of Google Drive's button that saves a report there. */
  DRIVE_SCRIPT_URL: '',
  SURVEY_SCRIPT_URL: '',
  SURVEY_WRITE_KEY: '',
  SUPPORT_PHONE: '',
  SUPPORT_MAIL: '',
  /** Publishable keys of the card checkout. While they are empty, the local service's checkout opens. */
  CHECKOUT_KEY: '',
  CHECKOUT_TEST_KEY: '',
  /** The backend at this address takes no real money: the test key counts there. */
  TEST_BACKEND_URL: '',
  /** Its browser client, without the signals that it would gather on every page. */
  CHECKOUT_SCRIPT_URL: 'https://js.stripe.com/v3/?advancedFraudSignals=false',
  PRODUCT_UPDATES_URL: '',
  /** The board of all orders, an application of its own. */
  VM_ORDER_WORKFLOW: '',
  SHORT_LINK_URL: '',
  SHORT_LINK_KEY: '',
  BOOKING_LINK_BASE: '',
  /** The page behind the link of a reminder, where customers book. */
  REMINDER_LINK_PROD: '',
  REMINDER_LINK_DEV: '',
  /** The picture that people draw on when they bring none. */
  DRAWING_URL: '',
  /** The help article on what each role allows. */
  ACCESS_GUIDE_URL: '',
  /** The help article on uploads of parts and services. */
  CSV_UPLOAD_GUIDE_URL: '',
  // tables to fill in: for uploads with a history, then for those without
  SERVICE_SAMPLE_CSV_URL: 'assets/samples/services.csv',
  PART_SAMPLE_CSV_URL: 'assets/samples/parts.csv',
  TYRE_PART_SAMPLE_CSV_URL: 'assets/samples/tyres.csv',
  OUTSOURCED_SAMPLE_CSV_URL: 'assets/samples/outsourced-work.csv',
  SERVICES_SAMPLE_FILE_URL: 'assets/samples/services.csv',
  PARTS_SAMPLE_FILE_URL: 'assets/samples/parts.csv',
  SERVICE_COPY_GARAGE_WEBSITE: '',
};
