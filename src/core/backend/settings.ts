/** Settings that differ between installations. A third-party service isn't loaded if its setting is empty. */
export const settings = {
  BASE_URL: `${globalThis.location?.origin ?? ''}/api/`,
  APP_VERSION: '3.13.3',
  /** The URL of the web portal, if there is one. */
  APP_URL: '',
  /** The dashboard of the development portal. */
  DEPLOYED_URL: '',
  IS_DEV: false,
  /** The URL of the map's tiles, such as "https://tiles.example/{z}/{x}/{y}.png", and the attribution that their provider requires. */
  MAP_TILES: '',
  MAP_ATTRIBUTION: '',
  /** A service with the API of Nominatim, which searches for places by text and returns the address of a position. Ends with "/". */
  PLACE_SEARCH_URL: '',
  TRACKER_ID: '',
  CHAT_SITE_ID: '',
  PIXEL_ID: '',
  /** The script of Google Drive's button, which saves a report there. */
  DRIVE_SCRIPT_URL: '',
  SURVEY_SCRIPT_URL: '',
  SURVEY_WRITE_KEY: '',
  SUPPORT_PHONE: '',
  SUPPORT_MAIL: '',
  /** Publishable keys of the card checkout. If they are empty, the local service's checkout opens. */
  CHECKOUT_KEY: '',
  CHECKOUT_TEST_KEY: '',
  /** The URL of a backend that takes no real money. The app uses the test key with it. */
  TEST_BACKEND_URL: '',
  /** The checkout's script. The parameter turns off the data that it would otherwise collect on every page. */
  CHECKOUT_SCRIPT_URL: 'https://js.stripe.com/v3/?advancedFraudSignals=false',
  PRODUCT_UPDATES_URL: '',
  /** The board of all orders, which is a separate application. */
  VM_ORDER_WORKFLOW: '',
  SHORT_LINK_URL: '',
  SHORT_LINK_KEY: '',
  BOOKING_LINK_BASE: '',
  /** The page where customers book, opened by the link in a reminder. */
  REMINDER_LINK_PROD: '',
  REMINDER_LINK_DEV: '',
  /** The picture to draw on if the user doesn't add one. */
  DRAWING_URL: '',
  /** The help article about the roles of users. */
  ACCESS_GUIDE_URL: '',
  /** The help article about uploads of parts and services. */
  CSV_UPLOAD_GUIDE_URL: '',
  // sample files for uploads: four for the pages with the history of uploads, and two for `GarageItemsCsvUploadPage`
  SERVICE_SAMPLE_CSV_URL: 'assets/samples/services.csv',
  PART_SAMPLE_CSV_URL: 'assets/samples/parts.csv',
  TYRE_PART_SAMPLE_CSV_URL: 'assets/samples/tyres.csv',
  OUTSOURCED_SAMPLE_CSV_URL: 'assets/samples/outsourced-work.csv',
  SERVICES_SAMPLE_FILE_URL: 'assets/samples/services.csv',
  PARTS_SAMPLE_FILE_URL: 'assets/samples/parts.csv',
  SERVICE_COPY_GARAGE_WEBSITE: '',
};
