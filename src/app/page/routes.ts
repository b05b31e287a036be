/*
 * Ties each address to a name and to an import that runs only when its screen is wanted. The
 * router turns each entry into a route whose loader calls `screen()` and keeps the export that
 * ends in "Screen"; `loadAhead` calls the same functions while the browser is idle, the current
 * address first and the others in the order of this list. That order doesn't decide which address
 * matches, since React Router prefers a fixed segment to a parameter. Loading this module also
 * announces the list to the navigation, so importing it has an effect of its own.
 */
import type { ComponentType } from 'react'
import { type Address, announcePages } from '../../ui/navigation'

/** In its path, parameters are written `:id`; the screen reads that one with `useRouteId()`. */
export interface Route extends Address {
  /**
   * Becomes the `id` of the route in React Router, which refuses two routes with the same one.
   * Addresses that share a screen, such as `product-create` and `product-edit`, therefore still
   * need a name each.
   */
  name: string
  /** The file of the screen, loaded when it is needed. It exports one component whose name ends in "Screen". */
  screen: () => Promise<{ [name: `${string}Screen`]: ComponentType }>
}

/**
 * Every address of the application, by its whole path. A new screen is one line here:
 *
 *     { path: '/products/:id/edit', name: 'product-edit', screen: () => import('../../catalog/page/ProductFormScreen') },
 *
 * From then on it can be reached, and the menu and the dock offer it if it is one of their destinations (menuModel.ts).
 * The right that it takes stands in `permissionForRoute`.
 */
export const routes: Route[] = [
  { path: '/login', name: 'login', screen: () => import('../../auth/page/LoginScreen') },
  { path: '/pin-login', name: 'pin-login', screen: () => import('../../auth/page/PinLoginScreen') },
  { path: '/dashboard', name: 'dashboard', screen: () => import('../../reports/page/DashboardScreen') },
  { path: '/reports', name: 'reports', screen: () => import('../../reports/page/ReportsScreen') },
  { path: '/pos', name: 'pos', opensOverForms: true, screen: () => import('../../pos/page/PosScreen') },
  { path: '/promotions', name: 'promotions', screen: () => import('../../cart/page/PromotionsScreen') },
  { path: '/settings', name: 'settings', screen: () => import('./SettingsScreen') },
  { path: '/users', name: 'users', screen: () => import('../../auth/page/UsersScreen') },
  { path: '/roles', name: 'roles', screen: () => import('../../auth/page/RolesScreen') },
  { path: '/activity', name: 'activity', screen: () => import('../../auth/page/ActivityJournalScreen') },
  { path: '/products', name: 'products', screen: () => import('../../catalog/page/ProductsListScreen') },
  { path: '/products/create', name: 'product-create', screen: () => import('../../catalog/page/ProductFormScreen') },
  { path: '/products/:id/edit', name: 'product-edit', screen: () => import('../../catalog/page/ProductFormScreen') },
  {
    path: '/products/labels',
    name: 'product-labels',
    screen: () => import('../../printing/page/ProductLabelsScreen'),
  },
  { path: '/logo', name: 'logo', screen: () => import('../../printing/page/LogoScreen') },
  { path: '/printers', name: 'printers', screen: () => import('../../printing/page/PrintersScreen') },
  { path: '/categories', name: 'categories', screen: () => import('../../catalog/page/CategoriesScreen') },
  { path: '/products/review', name: 'product-review', screen: () => import('../../catalog/page/ProductReviewScreen') },
  { path: '/products/expiry', name: 'product-expiry', screen: () => import('../../stock/page/ExpiryScreen') },
  { path: '/customers', name: 'customers', screen: () => import('../../customers/page/CustomersScreen') },
  {
    path: '/customers/create',
    name: 'customer-create',
    // The same form as for `/customers/:id/edit`. This path has no `:id`, which is how the two
    // uses differ in their address.
    screen: () => import('../../customers/page/CustomerFormScreen'),
  },
  {
    path: '/customers/:id/edit',
    name: 'customer-edit',
    screen: () => import('../../customers/page/CustomerFormScreen'),
  },
  { path: '/credits', name: 'credits', screen: () => import('../../customers/page/CreditsScreen') },
  { path: '/insurance', name: 'insurance', screen: () => import('../../customers/page/InsuranceScreen') },
  {
    path: '/insurance/bills/:id',
    name: 'insurer-bill',
    screen: () => import('../../customers/page/InsurerBillScreen'),
  },
  { path: '/missing', name: 'missing', screen: () => import('../../purchasing/page/MissingRequestsScreen') },
  { path: '/inventory', name: 'inventory', screen: () => import('../../stock/page/InventoriesScreen') },
  {
    path: '/inventory/:id',
    name: 'inventory-detail',
    screen: () => import('../../stock/page/InventorySessionScreen'),
  },
  { path: '/purchases', name: 'purchases', screen: () => import('../../purchasing/page/PurchasesScreen') },
  { path: '/purchases/new', name: 'purchase-new', screen: () => import('../../purchasing/page/ReceptionScreen') },
  {
    path: '/purchases/orders/new',
    name: 'order-new',
    // `/purchases/orders/:id` fits this address too, with "new" as its id. The fixed segment ranks
    // higher, so the form opens, wherever the two lines stand in the list.
    screen: () => import('../../purchasing/page/NewSupplierOrderScreen'),
  },
  {
    path: '/purchases/orders/:id',
    name: 'order-detail',
    screen: () => import('../../purchasing/page/SupplierOrderDetailScreen'),
  },
  {
    path: '/purchases/:id',
    name: 'purchase-detail',
    // The parameter takes any single segment: `/purchases/orders`, which has no line of its own,
    // lands here with "orders" as its id, and the router then shows `NotFoundPage` because that
    // isn't a number. `/purchases/new` also fits, but its own line wins.
    screen: () => import('../../purchasing/page/ReceptionDetailScreen'),
  },
  {
    path: '/suppliers/:id',
    name: 'supplier-detail',
    // No list of suppliers stands at `/suppliers`, and no menu entry lies above this address.
    // `hueForRoute` therefore gives `/suppliers/3` the hue `officine`.
    screen: () => import('../../purchasing/page/SupplierDetailScreen'),
  },
  { path: '/cash-register', name: 'cash-register', screen: () => import('../../till/page/CashRegisterScreen') },
  {
    path: '/cash-register/close',
    name: 'cash-register-close',
    screen: () => import('../../till/page/CashRegisterCloseScreen'),
  },
  {
    path: '/cash-register/open',
    name: 'cash-register-open',
    opensOverForms: true,
    // This address and `/pos` are the two with `opensOverForms`, and also the two in the router's
    // `sessionPages`: when the till session changes while one of them is shown, the user is sent
    // to their start page. Renaming the path means changing it there as well.
    screen: () => import('../../till/page/CashRegisterOpenScreen'),
  },
  { path: '/backup', name: 'backup', screen: () => import('../../till/page/BackupsScreen') },
  {
    path: '/prescriptions',
    name: 'prescriptions',
    screen: () => import('../../pharmacy/page/PrescriptionsRegisterScreen'),
  },
  {
    path: '/prescriptions/:id',
    name: 'prescription-detail',
    screen: () => import('../../pharmacy/page/PrescriptionDetailScreen'),
  },
  { path: '/narcotics', name: 'narcotics', screen: () => import('../../pharmacy/page/NarcoticsRegisterScreen') },
  { path: '/duty', name: 'duty', screen: () => import('../../pharmacy/page/DutyPeriodsScreen') },
  {
    path: '/sync-settings',
    name: 'sync-settings',
    screen: () => import('../../sync/page/SyncSettingsScreen'),
  },
  { path: '/sales', name: 'sales', screen: () => import('../../checkout/page/SalesListScreen') },
  { path: '/sales/:id', name: 'sale-detail', screen: () => import('../../checkout/page/SaleDetailScreen') },
  { path: '/repairs', name: 'repairs', screen: () => import('../../repairs/page/RepairsScreen') },
  { path: '/repairs/new', name: 'repair-new', screen: () => import('../../repairs/page/RepairFormScreen') },
  { path: '/repairs/:id', name: 'repair-detail', screen: () => import('../../repairs/page/RepairDetailScreen') },
  { path: '/repairs/:id/edit', name: 'repair-edit', screen: () => import('../../repairs/page/RepairFormScreen') },
  { path: '/returns', name: 'returns', screen: () => import('../../documents/page/ReturnsScreen') },
  {
    path: '/returns/new/:saleReference',
    name: 'return-create',
    screen: () => import('../../documents/page/ReturnScreen'),
  },
  { path: '/tables', name: 'tables', screen: () => import('../../restaurant/page/DiningRoomScreen') },
  {
    path: '/tables/manage',
    name: 'tables-manage',
    // Takes the right `restaurant.manage`, while `/tables` itself takes none. The menu marks
    // "Salle" for both.
    screen: () => import('../../restaurant/page/DiningSetupScreen'),
  },
  { path: '/quotes', name: 'quotes', screen: () => import('../../documents/page/QuotesScreen') },
  { path: '/quotes/new', name: 'quote-new', screen: () => import('../../documents/page/QuoteEditorScreen') },
  { path: '/quotes/:id', name: 'quote-edit', screen: () => import('../../documents/page/QuoteEditorScreen') },
  { path: '/design', name: 'design', screen: () => import('../../ui/DesignGalleryScreen') },
]

// Runs once, when this module is first loaded. The menu asks the navigation whether a path has a
// page, so code that uses it without the router, as the test of `menuModel` does, must import this
// module first.
announcePages(routes)
