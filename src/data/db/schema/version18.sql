CREATE TABLE "roles" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "slug" TEXT NOT NULL UNIQUE,
  "description" TEXT NULL, "is_system" INTEGER NOT NULL DEFAULT 0 CHECK ("is_system" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "users" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "email" TEXT NOT NULL UNIQUE,
  "phone" TEXT NULL, "password" TEXT NOT NULL, "pin_code" TEXT NULL, "avatar" TEXT NULL,
  "role_id" INTEGER NOT NULL REFERENCES roles (id),
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)), "last_login_at" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL,
  "deleted_at" INTEGER NULL
);
CREATE TABLE "permissions" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "slug" TEXT NOT NULL UNIQUE,
  "module" TEXT NOT NULL, "description" TEXT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "role_permissions" (
  "role_id" INTEGER NOT NULL REFERENCES roles (id), "permission_id" INTEGER NOT NULL REFERENCES permissions (id),
  PRIMARY KEY ("role_id", "permission_id")
);
CREATE TABLE "products" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "sku" TEXT NOT NULL UNIQUE,
  "barcode" TEXT NULL, "description" TEXT NULL, "category_id" INTEGER NULL, "unit_id" INTEGER NULL,
  "tax_rate_id" INTEGER NULL, "cost_price" REAL NOT NULL DEFAULT 0.0,
  "track_stock" INTEGER NOT NULL DEFAULT 1 CHECK ("track_stock" IN (0, 1)),
  "tracks_batches" INTEGER NOT NULL DEFAULT 0 CHECK ("tracks_batches" IN (0, 1)),
  "low_stock_threshold" INTEGER NOT NULL DEFAULT 10,
  "has_variants" INTEGER NOT NULL DEFAULT 0 CHECK ("has_variants" IN (0, 1)),
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "is_featured" INTEGER NOT NULL DEFAULT 0 CHECK ("is_featured" IN (0, 1)), "image" TEXT NULL,
  "sort_order" INTEGER NOT NULL DEFAULT 0, "created_by" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL,
  "deleted_at" INTEGER NULL, "remote_id" TEXT NULL
);
CREATE TABLE "product_variants" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL, "name" TEXT NOT NULL,
  "sku" TEXT NOT NULL UNIQUE, "barcode" TEXT NULL, "attribute_values" TEXT NULL,
  "additional_cost" REAL NOT NULL DEFAULT 0.0, "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "sort_order" INTEGER NOT NULL DEFAULT 0,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "product_prices" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL, "variant_id" INTEGER NULL,
  "price_type_id" INTEGER NOT NULL, "price" REAL NOT NULL, "min_quantity" REAL NOT NULL DEFAULT 1.0,
  "start_date" INTEGER NULL, "end_date" INTEGER NULL,
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "product_images" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL, "variant_id" INTEGER NULL,
  "path" TEXT NOT NULL, "url" TEXT NULL, "is_primary" INTEGER NOT NULL DEFAULT 0 CHECK ("is_primary" IN (0, 1)),
  "sort_order" INTEGER NOT NULL DEFAULT 0,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "categories" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "slug" TEXT NOT NULL UNIQUE,
  "description" TEXT NULL, "image" TEXT NULL, "color" TEXT NOT NULL DEFAULT '#6366f1', "parent_id" INTEGER NULL,
  "sort_order" INTEGER NOT NULL DEFAULT 0, "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL,
  "deleted_at" INTEGER NULL
);
CREATE TABLE "units" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "symbol" TEXT NOT NULL,
  "allow_decimals" INTEGER NOT NULL DEFAULT 1 CHECK ("allow_decimals" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "tax_rates" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "rate" REAL NOT NULL DEFAULT 0.0,
  "is_default" INTEGER NOT NULL DEFAULT 0 CHECK ("is_default" IN (0, 1)),
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "price_types" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "slug" TEXT NOT NULL UNIQUE,
  "description" TEXT NULL, "min_quantity" INTEGER NOT NULL DEFAULT 1,
  "is_default" INTEGER NOT NULL DEFAULT 0 CHECK ("is_default" IN (0, 1)),
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)), "sort_order" INTEGER NOT NULL DEFAULT 0,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "stock" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL, "variant_id" INTEGER NULL,
  "quantity" REAL NOT NULL DEFAULT 0.0, "reserved_quantity" REAL NOT NULL DEFAULT 0.0, "location" TEXT NULL,
  "last_updated_at" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)),
  UNIQUE ("product_id", "variant_id")
);
CREATE TABLE "stock_movements" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL, "variant_id" INTEGER NULL,
  "type" TEXT NOT NULL, "quantity" REAL NOT NULL, "quantity_before" REAL NOT NULL, "quantity_after" REAL NOT NULL,
  "reference" TEXT NULL, "notes" TEXT NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "product_batches" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL, "batch_number" TEXT NULL,
  "expiry_date" INTEGER NULL, "quantity" REAL NOT NULL DEFAULT 0.0, "initial_quantity" REAL NOT NULL DEFAULT 0.0,
  "purchase_id" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "sales" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "reference" TEXT NOT NULL UNIQUE, "cash_register_id" INTEGER NULL,
  "customer_id" INTEGER NULL, "user_id" INTEGER NOT NULL, "price_type_id" INTEGER NOT NULL,
  "subtotal" REAL NOT NULL DEFAULT 0.0, "tax_amount" REAL NOT NULL DEFAULT 0.0,
  "discount_amount" REAL NOT NULL DEFAULT 0.0, "discount_percent" REAL NOT NULL DEFAULT 0.0,
  "total" REAL NOT NULL DEFAULT 0.0, "paid_amount" REAL NOT NULL DEFAULT 0.0, "due_amount" REAL NOT NULL DEFAULT 0.0,
  "change_amount" REAL NOT NULL DEFAULT 0.0, "due_date" INTEGER NULL, "invoice_number" TEXT NULL,
  "payment_status" TEXT NOT NULL DEFAULT 'pending', "status" TEXT NOT NULL DEFAULT 'draft', "notes" TEXT NULL,
  "is_synced" INTEGER NOT NULL DEFAULT 1 CHECK ("is_synced" IN (0, 1)), "completed_at" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL,
  "deleted_at" INTEGER NULL
);
CREATE TABLE "sale_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "sale_id" INTEGER NOT NULL, "product_id" INTEGER NOT NULL,
  "variant_id" INTEGER NULL, "product_name" TEXT NOT NULL, "variant_name" TEXT NULL, "sku" TEXT NULL,
  "quantity" REAL NOT NULL, "unit_price" REAL NOT NULL, "cost_price" REAL NOT NULL DEFAULT 0.0,
  "discount_amount" REAL NOT NULL DEFAULT 0.0, "discount_percent" REAL NOT NULL DEFAULT 0.0,
  "tax_rate" REAL NOT NULL DEFAULT 0.0, "tax_amount" REAL NOT NULL DEFAULT 0.0, "subtotal" REAL NOT NULL,
  "total" REAL NOT NULL, "notes" TEXT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "payments" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "sale_id" INTEGER NOT NULL, "payment_method_id" INTEGER NOT NULL,
  "amount" REAL NOT NULL, "reference" TEXT NULL, "notes" TEXT NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "payment_methods" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "slug" TEXT NOT NULL UNIQUE, "icon" TEXT NULL,
  "color" TEXT NOT NULL DEFAULT '#10b981',
  "requires_reference" INTEGER NOT NULL DEFAULT 0 CHECK ("requires_reference" IN (0, 1)),
  "is_cash" INTEGER NOT NULL DEFAULT 0 CHECK ("is_cash" IN (0, 1)),
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)), "sort_order" INTEGER NOT NULL DEFAULT 0,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "customers" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "code" TEXT NOT NULL UNIQUE, "name" TEXT NOT NULL, "email" TEXT NULL,
  "phone" TEXT NULL, "phone_secondary" TEXT NULL, "address" TEXT NULL, "city" TEXT NULL, "notes" TEXT NULL,
  "credit_balance" REAL NOT NULL DEFAULT 0.0, "credit_limit" REAL NULL, "payment_term_days" INTEGER NULL,
  "tax_id" TEXT NULL, "total_purchases" REAL NOT NULL DEFAULT 0.0, "total_paid" REAL NOT NULL DEFAULT 0.0,
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)), "created_by" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL,
  "deleted_at" INTEGER NULL
);
CREATE TABLE "credit_payments" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "customer_id" INTEGER NOT NULL, "sale_id" INTEGER NULL,
  "payment_method_id" INTEGER NOT NULL, "amount" REAL NOT NULL, "balance_before" REAL NOT NULL,
  "balance_after" REAL NOT NULL, "reference" TEXT NULL, "notes" TEXT NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "cash_registers" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "user_id" INTEGER NOT NULL,
  "opened_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "closed_at" INTEGER NULL,
  "opening_amount" REAL NOT NULL DEFAULT 0.0, "closing_amount" REAL NULL, "expected_amount" REAL NULL,
  "difference" REAL NULL, "total_sales" REAL NOT NULL DEFAULT 0.0, "total_cash" REAL NOT NULL DEFAULT 0.0,
  "total_card" REAL NOT NULL DEFAULT 0.0, "total_mobile_money" REAL NOT NULL DEFAULT 0.0,
  "total_credit" REAL NOT NULL DEFAULT 0.0, "transactions_count" INTEGER NOT NULL DEFAULT 0, "notes" TEXT NULL,
  "status" TEXT NOT NULL DEFAULT 'open',
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "held_sales" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "user_id" INTEGER NOT NULL, "customer_id" INTEGER NULL,
  "customer_name" TEXT NULL, "cart_data" TEXT NOT NULL, "subtotal" REAL NOT NULL DEFAULT 0.0, "notes" TEXT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "promotions" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "code" TEXT NULL UNIQUE, "type" TEXT NOT NULL,
  "value" REAL NOT NULL, "min_purchase" REAL NOT NULL DEFAULT 0.0, "max_discount" REAL NULL,
  "applies_to" TEXT NOT NULL DEFAULT 'all', "category_id" INTEGER NULL, "product_id" INTEGER NULL,
  "start_date" INTEGER NULL, "end_date" INTEGER NULL, "usage_limit" INTEGER NULL,
  "usage_count" INTEGER NOT NULL DEFAULT 0, "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "promotion_created_by" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "returns" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "reference" TEXT NOT NULL UNIQUE, "sale_id" INTEGER NOT NULL,
  "customer_id" INTEGER NULL, "user_id" INTEGER NOT NULL, "type" TEXT NOT NULL DEFAULT 'refund',
  "subtotal" REAL NOT NULL DEFAULT 0.0, "tax_amount" REAL NOT NULL DEFAULT 0.0, "total" REAL NOT NULL DEFAULT 0.0,
  "insurer_amount" REAL NOT NULL DEFAULT 0.0, "refund_method" TEXT NULL, "reason" TEXT NULL, "notes" TEXT NULL,
  "status" TEXT NOT NULL DEFAULT 'completed',
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "return_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "return_id" INTEGER NOT NULL, "sale_item_id" INTEGER NOT NULL,
  "product_id" INTEGER NOT NULL, "variant_id" INTEGER NULL, "product_name" TEXT NOT NULL, "variant_name" TEXT NULL,
  "quantity" REAL NOT NULL, "unit_price" REAL NOT NULL, "tax_rate" REAL NOT NULL DEFAULT 0.0,
  "tax_amount" REAL NOT NULL DEFAULT 0.0, "subtotal" REAL NOT NULL, "total" REAL NOT NULL, "reason" TEXT NULL,
  "restock_item" INTEGER NOT NULL DEFAULT 1 CHECK ("restock_item" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "settings" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "key" TEXT NOT NULL UNIQUE, "value" TEXT NULL,
  "group" TEXT NOT NULL DEFAULT 'general', "type" TEXT NOT NULL DEFAULT 'text',
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "inventories" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "reference" TEXT NOT NULL UNIQUE, "name" TEXT NOT NULL,
  "status" TEXT NOT NULL DEFAULT 'draft', "started_at" INTEGER NULL, "completed_at" INTEGER NULL,
  "total_products" INTEGER NOT NULL DEFAULT 0, "total_counted" INTEGER NOT NULL DEFAULT 0,
  "total_difference" REAL NOT NULL DEFAULT 0.0, "notes" TEXT NULL, "inventory_created_by" INTEGER NULL,
  "inventory_completed_by" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "inventory_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "inventory_id" INTEGER NOT NULL, "product_id" INTEGER NOT NULL,
  "variant_id" INTEGER NULL, "expected_quantity" REAL NOT NULL, "counted_quantity" REAL NULL, "difference" REAL NULL,
  "notes" TEXT NULL, "counted_at" INTEGER NULL, "item_counted_by" INTEGER NULL
);
CREATE TABLE "activity_logs" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "activity_user_id" INTEGER NULL, "action" TEXT NOT NULL,
  "model" TEXT NULL, "model_id" INTEGER NULL, "old_values" TEXT NULL, "new_values" TEXT NULL, "ip_address" TEXT NULL,
  "user_agent" TEXT NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "suppliers" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "contact_name" TEXT NULL, "phone" TEXT NULL,
  "email" TEXT NULL, "address" TEXT NULL, "notes" TEXT NULL, "balance" REAL NOT NULL DEFAULT 0.0,
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "purchases" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "reference" TEXT NOT NULL UNIQUE, "supplier_id" INTEGER NULL,
  "invoice_number" TEXT NULL, "user_id" INTEGER NULL, "total" REAL NOT NULL DEFAULT 0.0,
  "amount_paid" REAL NOT NULL DEFAULT 0.0, "payment_status" TEXT NOT NULL DEFAULT 'unpaid', "notes" TEXT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "purchase_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "purchase_id" INTEGER NOT NULL, "product_id" INTEGER NOT NULL,
  "variant_id" INTEGER NULL, "product_name" TEXT NOT NULL, "quantity" REAL NOT NULL, "unit_cost" REAL NOT NULL,
  "total" REAL NOT NULL, "previous_cost" REAL NOT NULL DEFAULT 0.0
);
CREATE TABLE "supplier_payments" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "supplier_id" INTEGER NULL, "purchase_id" INTEGER NULL,
  "payment_method_id" INTEGER NOT NULL, "amount" REAL NOT NULL, "balance_before" REAL NOT NULL DEFAULT 0.0,
  "balance_after" REAL NOT NULL DEFAULT 0.0, "reference" TEXT NULL, "notes" TEXT NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "cash_movements" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "cash_register_id" INTEGER NOT NULL, "type" TEXT NOT NULL,
  "category" TEXT NOT NULL, "amount" REAL NOT NULL, "reason" TEXT NULL, "reference" TEXT NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "quotes" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "reference" TEXT NOT NULL UNIQUE, "customer_id" INTEGER NULL,
  "customer_name" TEXT NULL, "user_id" INTEGER NULL, "status" TEXT NOT NULL DEFAULT 'draft', "valid_until" INTEGER NULL,
  "subtotal" REAL NOT NULL DEFAULT 0.0, "discount_amount" REAL NOT NULL DEFAULT 0.0,
  "tax_amount" REAL NOT NULL DEFAULT 0.0, "total" REAL NOT NULL DEFAULT 0.0, "notes" TEXT NULL, "sale_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "quote_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "quote_id" INTEGER NOT NULL, "product_id" INTEGER NULL,
  "description" TEXT NOT NULL, "quantity" REAL NOT NULL, "unit_price" REAL NOT NULL,
  "tax_rate" REAL NOT NULL DEFAULT 0.0, "sort_order" INTEGER NOT NULL DEFAULT 0
);
CREATE TABLE "repairs" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "reference" TEXT NOT NULL UNIQUE, "customer_id" INTEGER NULL,
  "customer_name" TEXT NULL, "customer_phone" TEXT NULL, "device_type" TEXT NOT NULL DEFAULT 'Téléphone',
  "brand" TEXT NULL, "model" TEXT NULL, "serial_number" TEXT NULL, "accessories" TEXT NULL, "condition" TEXT NULL,
  "unlock_code" TEXT NULL, "problem" TEXT NOT NULL, "diagnosis" TEXT NULL, "estimated_price" REAL NULL,
  "deposit_amount" REAL NOT NULL DEFAULT 0.0, "promised_at" INTEGER NULL, "technician_id" INTEGER NULL,
  "status" TEXT NOT NULL DEFAULT 'received', "sale_id" INTEGER NULL, "warranty_until" INTEGER NULL, "notes" TEXT NULL,
  "user_id" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)),
  "updated_at" INTEGER NULL, "ready_at" INTEGER NULL, "delivered_at" INTEGER NULL
);
CREATE TABLE "repair_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "repair_id" INTEGER NOT NULL, "product_id" INTEGER NULL,
  "description" TEXT NOT NULL, "quantity" REAL NOT NULL DEFAULT 1.0, "unit_price" REAL NOT NULL DEFAULT 0.0,
  "cost_price" REAL NOT NULL DEFAULT 0.0, "from_stock" INTEGER NOT NULL DEFAULT 0 CHECK ("from_stock" IN (0, 1)),
  "user_id" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "repair_events" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "repair_id" INTEGER NOT NULL, "status" TEXT NULL, "note" TEXT NULL,
  "user_id" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "dining_areas" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "sort_order" INTEGER NOT NULL DEFAULT 0,
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "dining_tables" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "area_id" INTEGER NULL, "name" TEXT NOT NULL,
  "seats" INTEGER NOT NULL DEFAULT 4, "sort_order" INTEGER NOT NULL DEFAULT 0,
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "dining_orders" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "number" INTEGER NOT NULL,
  "order_type" TEXT NOT NULL DEFAULT 'dine_in', "table_id" INTEGER NULL, "covers" INTEGER NOT NULL DEFAULT 0,
  "waiter_id" INTEGER NULL, "customer_name" TEXT NULL, "customer_phone" TEXT NULL, "address" TEXT NULL,
  "notes" TEXT NULL, "status" TEXT NOT NULL DEFAULT 'open', "total" REAL NOT NULL DEFAULT 0.0, "cart_extras" TEXT NULL,
  "item_count" INTEGER NOT NULL DEFAULT 0, "billed_at" INTEGER NULL, "sale_id" INTEGER NULL,
  "opened_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "closed_at" INTEGER NULL,
  "updated_at" INTEGER NULL
);
CREATE TABLE "dining_order_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "order_id" INTEGER NOT NULL, "position" INTEGER NOT NULL DEFAULT 0,
  "product_id" INTEGER NOT NULL, "variant_id" INTEGER NULL, "category_id" INTEGER NULL, "product_name" TEXT NOT NULL,
  "variant_name" TEXT NULL, "sku" TEXT NULL, "quantity" REAL NOT NULL, "unit_price" REAL NOT NULL,
  "cost_price" REAL NOT NULL DEFAULT 0.0, "tax_rate" REAL NOT NULL DEFAULT 0.0,
  "price_type_id" INTEGER NOT NULL DEFAULT 1, "price_type_name" TEXT NOT NULL DEFAULT 'Détail', "unit_symbol" TEXT NULL,
  "allow_decimals" INTEGER NOT NULL DEFAULT 0 CHECK ("allow_decimals" IN (0, 1)), "notes" TEXT NULL,
  "sent_quantity" REAL NOT NULL DEFAULT 0.0,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "medicines" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL UNIQUE, "dci" TEXT NULL,
  "dosage" TEXT NULL, "form" TEXT NULL, "laboratory" TEXT NULL, "registration_number" TEXT NULL,
  "prescription_list" TEXT NOT NULL DEFAULT 'none', "storage" TEXT NOT NULL DEFAULT 'ambient',
  "reimbursable" INTEGER NOT NULL DEFAULT 0 CHECK ("reimbursable" IN (0, 1)), "reference_price" REAL NULL,
  "therapeutic_class" TEXT NULL, "posology" TEXT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "prescriptions" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "number" TEXT NOT NULL UNIQUE, "sale_id" INTEGER NULL,
  "customer_id" INTEGER NULL, "patient_name" TEXT NOT NULL, "prescriber_name" TEXT NULL, "prescriber_info" TEXT NULL,
  "prescribed_on" INTEGER NULL, "exempted" INTEGER NOT NULL DEFAULT 0 CHECK ("exempted" IN (0, 1)), "notes" TEXT NULL,
  "user_id" INTEGER NULL, "validated_by" INTEGER NULL, "renewals" INTEGER NOT NULL DEFAULT 0, "parent_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "prescription_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "prescription_id" INTEGER NOT NULL, "sale_item_id" INTEGER NULL,
  "product_id" INTEGER NOT NULL, "product_name" TEXT NOT NULL, "prescription_list" TEXT NOT NULL,
  "quantity" REAL NOT NULL
);
CREATE TABLE "patient_profiles" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "customer_id" INTEGER NOT NULL UNIQUE, "birth_date" INTEGER NULL,
  "gender" TEXT NULL, "weight" REAL NULL, "allergies" TEXT NULL, "conditions" TEXT NULL, "treatments" TEXT NULL,
  "doctor" TEXT NULL, "notes" TEXT NULL, "updated_at" INTEGER NULL
);
CREATE TABLE "product_reviews" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NOT NULL UNIQUE,
  "reason" TEXT NOT NULL DEFAULT 'import', "suggested_list" TEXT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "product_packs" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "parent_id" INTEGER NOT NULL, "product_id" INTEGER NOT NULL UNIQUE,
  "label" TEXT NOT NULL, "factor" INTEGER NOT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "missing_requests" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "product_id" INTEGER NULL, "label" TEXT NOT NULL,
  "quantity" REAL NOT NULL DEFAULT 1.0, "customer_id" INTEGER NULL, "contact_name" TEXT NULL, "phone" TEXT NULL,
  "status" TEXT NOT NULL DEFAULT 'open', "order_id" INTEGER NULL, "notified_at" INTEGER NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "closed_at" INTEGER NULL
);
CREATE TABLE "supplier_orders" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "reference" TEXT NOT NULL UNIQUE, "supplier_id" INTEGER NOT NULL,
  "status" TEXT NOT NULL DEFAULT 'draft', "notes" TEXT NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "sent_at" INTEGER NULL,
  "expected_at" INTEGER NULL, "closed_at" INTEGER NULL
);
CREATE TABLE "supplier_order_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "order_id" INTEGER NOT NULL, "product_id" INTEGER NOT NULL,
  "product_name" TEXT NOT NULL, "quantity" REAL NOT NULL, "unit_cost" REAL NOT NULL DEFAULT 0.0,
  "received_quantity" REAL NOT NULL DEFAULT 0.0
);
CREATE TABLE "supplier_order_receipts" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "order_id" INTEGER NOT NULL, "purchase_id" INTEGER NOT NULL UNIQUE,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "duty_periods" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "starts_at" INTEGER NOT NULL, "ends_at" INTEGER NOT NULL,
  "kind" TEXT NOT NULL, "user_id" INTEGER NULL, "notes" TEXT NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "sale_item_batches" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "sale_id" INTEGER NOT NULL, "sale_item_id" INTEGER NOT NULL,
  "product_id" INTEGER NOT NULL, "batch_id" INTEGER NOT NULL, "batch_number" TEXT NULL, "expiry_date" INTEGER NULL,
  "quantity" REAL NOT NULL, "returned_quantity" REAL NOT NULL DEFAULT 0.0,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "insurers" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "name" TEXT NOT NULL, "short_name" TEXT NULL,
  "kind" TEXT NOT NULL DEFAULT 'private', "default_rate" REAL NOT NULL DEFAULT 70.0,
  "scope" TEXT NOT NULL DEFAULT 'reimbursable',
  "uses_reference_price" INTEGER NOT NULL DEFAULT 0 CHECK ("uses_reference_price" IN (0, 1)),
  "requires_voucher" INTEGER NOT NULL DEFAULT 0 CHECK ("requires_voucher" IN (0, 1)), "contact_name" TEXT NULL,
  "phone" TEXT NULL, "email" TEXT NULL, "address" TEXT NULL, "payment_term_days" INTEGER NOT NULL DEFAULT 30,
  "notes" TEXT NULL, "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "patient_insurances" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "customer_id" INTEGER NOT NULL, "insurer_id" INTEGER NOT NULL,
  "member_number" TEXT NULL, "holder_name" TEXT NULL, "relation" TEXT NOT NULL DEFAULT 'self', "rate" REAL NULL,
  "sale_ceiling" REAL NULL, "year_ceiling" REAL NULL, "valid_until" INTEGER NULL, "priority" INTEGER NOT NULL DEFAULT 1,
  "is_active" INTEGER NOT NULL DEFAULT 1 CHECK ("is_active" IN (0, 1)),
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER)), "updated_at" INTEGER NULL
);
CREATE TABLE "sale_coverages" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "sale_id" INTEGER NOT NULL, "insurer_id" INTEGER NOT NULL,
  "patient_insurance_id" INTEGER NULL, "customer_id" INTEGER NULL, "patient_name" TEXT NOT NULL,
  "member_number" TEXT NULL, "holder_name" TEXT NULL, "voucher_number" TEXT NULL, "rate" REAL NOT NULL,
  "base_amount" REAL NOT NULL, "amount" REAL NOT NULL, "returned_amount" REAL NOT NULL DEFAULT 0.0,
  "rejected_amount" REAL NOT NULL DEFAULT 0.0, "reject_reason" TEXT NULL, "status" TEXT NOT NULL DEFAULT 'pending',
  "bill_id" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "sale_coverage_items" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "coverage_id" INTEGER NOT NULL, "sale_item_id" INTEGER NOT NULL,
  "product_name" TEXT NOT NULL, "quantity" REAL NOT NULL, "base_amount" REAL NOT NULL, "amount" REAL NOT NULL,
  "returned_amount" REAL NOT NULL DEFAULT 0.0
);
CREATE TABLE "insurer_bills" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "number" TEXT NOT NULL UNIQUE, "insurer_id" INTEGER NOT NULL,
  "period_from" INTEGER NOT NULL, "period_to" INTEGER NOT NULL, "status" TEXT NOT NULL DEFAULT 'draft',
  "sent_at" INTEGER NULL, "due_date" INTEGER NULL, "notes" TEXT NULL, "user_id" INTEGER NULL,
  "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
CREATE TABLE "insurer_payments" (
  "id" INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, "bill_id" INTEGER NOT NULL, "insurer_id" INTEGER NOT NULL,
  "amount" REAL NOT NULL, "method" TEXT NOT NULL DEFAULT 'Virement', "reference" TEXT NULL, "paid_on" INTEGER NOT NULL,
  "user_id" INTEGER NULL, "created_at" INTEGER NOT NULL DEFAULT (CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))
);
