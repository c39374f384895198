CREATE TYPE "public"."tenant_industry_type" AS ENUM('STANDARD_RETAIL', 'RESTAURANT', 'MOBILE_ELECTRONICS', 'USED_CAR_DEALER_AUTO', 'SERVICES', 'CUSTOM');--> statement-breakpoint
CREATE TABLE "audit_log" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"user_id" text,
	"action" text NOT NULL,
	"target_type" text,
	"target_id" text,
	"details" text,
	"ip_address" text,
	"user_agent" text
);
--> statement-breakpoint
CREATE TABLE "crm_lead" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"owner_name" text NOT NULL,
	"business_name" text NOT NULL,
	"business_category" text NOT NULL,
	"industry_type" text NOT NULL,
	"phone" text NOT NULL,
	"email" text,
	"city" text,
	"plan_requested" text NOT NULL,
	"source_tag" text NOT NULL,
	"utm_source" text,
	"utm_medium" text,
	"utm_campaign" text,
	"utm_content" text,
	"utm_term" text,
	"status" text NOT NULL,
	"notes" text,
	"raw_payload_json" jsonb DEFAULT '{}'::jsonb NOT NULL,
	"meta_lead_id" text,
	"meta_form_id" text,
	"meta_ad_id" text,
	CONSTRAINT "crm_lead_metaLeadId_unique" UNIQUE("meta_lead_id")
);
--> statement-breakpoint
CREATE TABLE "customer" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"name" text NOT NULL,
	"phone_number" text,
	"email" text,
	"gstin" text,
	"address" text,
	"current_balance" numeric DEFAULT 0 NOT NULL,
	"is_active" boolean DEFAULT true NOT NULL,
	"credit_limit" numeric DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE TABLE "customer_emi_contract" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"customer_id" text NOT NULL,
	"customer_name" text NOT NULL,
	"customer_phone" text,
	"invoice_id" text,
	"asset_name" text NOT NULL,
	"asset_total_amount" numeric DEFAULT 0 NOT NULL,
	"down_payment" numeric DEFAULT 0 NOT NULL,
	"principal_financed" numeric DEFAULT 0 NOT NULL,
	"interest_rate_percentage" numeric DEFAULT 0 NOT NULL,
	"interest_amount_total" numeric DEFAULT 0 NOT NULL,
	"processing_fee" numeric DEFAULT 0 NOT NULL,
	"total_payable" numeric DEFAULT 0 NOT NULL,
	"tenure_months" integer NOT NULL,
	"monthly_installment_emi" numeric DEFAULT 0 NOT NULL,
	"start_date" timestamp with time zone NOT NULL,
	"next_due_date" timestamp with time zone,
	"status" text NOT NULL,
	"late_fine_per_day" numeric DEFAULT 0 NOT NULL,
	"grace_days" integer DEFAULT 0 NOT NULL,
	"notes" text
);
--> statement-breakpoint
CREATE TABLE "customer_emi_installment" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"emi_contract_id" text NOT NULL,
	"installment_number" integer NOT NULL,
	"due_date" timestamp with time zone NOT NULL,
	"base_emi_amount" numeric DEFAULT 0 NOT NULL,
	"late_fine_applied" numeric DEFAULT 0 NOT NULL,
	"paid_amount" numeric DEFAULT 0 NOT NULL,
	"status" text NOT NULL,
	"payment_date" timestamp with time zone,
	"payment_method" text,
	"receipt_number" text
);
--> statement-breakpoint
CREATE TABLE "customer_khata_entry" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"entry_type" text NOT NULL,
	"amount" numeric DEFAULT 0 NOT NULL,
	"balance_after" numeric DEFAULT 0 NOT NULL,
	"reference_type" text NOT NULL,
	"reference_id" text,
	"notes" text,
	"customer_id" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "direct_customer_message" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text,
	"recipient_name" text NOT NULL,
	"recipient_phone" text,
	"recipient_email" text,
	"target_category" text,
	"channel" text NOT NULL,
	"subject" text NOT NULL,
	"message" text NOT NULL,
	"delivery_status" text NOT NULL,
	"sent_by" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "erasure_certificate_record" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"certificate_id" text NOT NULL,
	"request_id" text NOT NULL,
	"status" text NOT NULL,
	"erasure_type" text NOT NULL,
	"policy_version" text NOT NULL,
	"record_references" text[] DEFAULT '{}' NOT NULL,
	"anonymized_fields" text[] DEFAULT '{}' NOT NULL,
	"financial_retention_preserved" boolean DEFAULT false NOT NULL,
	"legal_hold_verified" boolean DEFAULT false NOT NULL,
	"executed_by" text NOT NULL,
	"executed_at" timestamp with time zone NOT NULL,
	"audit_correlation_id" text NOT NULL,
	"immutable_hash_seal" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "invoice" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"order_id" text,
	"invoice_number" text NOT NULL,
	"customer_id" text,
	"status" text NOT NULL,
	"subtotal" numeric,
	"cgst_amount" numeric,
	"sgst_amount" numeric,
	"igst_amount" numeric,
	"cess_amount" numeric,
	"total_tax" numeric,
	"round_off" numeric,
	"grand_total" numeric DEFAULT 0 NOT NULL,
	"paid_amount" numeric DEFAULT 0 NOT NULL,
	"customer_gstin" text,
	"place_of_supply" text,
	"forensic_seal_hash" text,
	"items" jsonb
);
--> statement-breakpoint
CREATE TABLE "legal_hold" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"target_domain" text NOT NULL,
	"record_id" text NOT NULL,
	"reason" text NOT NULL,
	"applied_by" text NOT NULL,
	"applied_at" timestamp with time zone NOT NULL,
	"status" text NOT NULL,
	"released_by" text,
	"released_at" timestamp with time zone
);
--> statement-breakpoint
CREATE TABLE "order" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"order_number" text NOT NULL,
	"customer_id" text,
	"status" text NOT NULL,
	"order_type" text,
	"subtotal_amount" numeric,
	"discount_amount" numeric,
	"tax_amount" numeric,
	"total_amount" numeric DEFAULT 0 NOT NULL,
	"payment_mode" text NOT NULL,
	"items" jsonb DEFAULT '[]'::jsonb NOT NULL
);
--> statement-breakpoint
CREATE TABLE "otp_challenge" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"phone_number" text NOT NULL,
	"code_hash" text NOT NULL,
	"expires_at" timestamp with time zone NOT NULL,
	"attempts" integer DEFAULT 0 NOT NULL,
	"verified_at" timestamp with time zone,
	"user_id" text,
	"tenant_id" text
);
--> statement-breakpoint
CREATE TABLE "payment" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "platform_admin_config" (
	"id" text PRIMARY KEY DEFAULT 'default' NOT NULL,
	"pin_hash" text,
	"admin_email" text DEFAULT '' NOT NULL,
	"admin_phone" text,
	"reset_code_hash" text,
	"reset_expires_at" timestamp with time zone,
	"reset_attempts" integer DEFAULT 0 NOT NULL,
	"updated_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"theme_config_json" jsonb
);
--> statement-breakpoint
CREATE TABLE "product" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"category_id" text,
	"name" text NOT NULL,
	"sku" text NOT NULL,
	"barcode" text,
	"selling_price" numeric DEFAULT 0 NOT NULL,
	"cost_price" numeric DEFAULT 0 NOT NULL,
	"mrp" numeric DEFAULT 0 NOT NULL,
	"tax_rate" numeric DEFAULT 0 NOT NULL,
	"hsn_code" text,
	"current_stock" numeric DEFAULT 0 NOT NULL,
	"min_stock_alert" numeric DEFAULT 0 NOT NULL,
	"unit" text DEFAULT 'PCS' NOT NULL,
	"is_active" boolean DEFAULT true NOT NULL
);
--> statement-breakpoint
CREATE TABLE "product_category" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"name" text NOT NULL,
	"slug" text NOT NULL,
	"description" text,
	"is_active" boolean DEFAULT true NOT NULL
);
--> statement-breakpoint
CREATE TABLE "retention_policy" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"policy_id" text NOT NULL,
	"version" integer DEFAULT 1 NOT NULL,
	"data_category" text NOT NULL,
	"jurisdiction" text NOT NULL,
	"retention_duration_years" numeric DEFAULT 0 NOT NULL,
	"retention_trigger" text NOT NULL,
	"deletion_eligibility" text NOT NULL,
	"owner" text NOT NULL,
	"audit_ref" text NOT NULL,
	"effective_date" timestamp with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "role" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text,
	"name" text NOT NULL,
	"code" text NOT NULL,
	"description" text DEFAULT '' NOT NULL,
	"is_system_role" boolean DEFAULT false NOT NULL
);
--> statement-breakpoint
CREATE TABLE "session" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"user_id" text NOT NULL,
	"tenant_id" text,
	"token_hash" text NOT NULL,
	"ip_address" text,
	"user_agent" text,
	"expires_at" timestamp with time zone NOT NULL,
	CONSTRAINT "session_tokenHash_unique" UNIQUE("token_hash")
);
--> statement-breakpoint
CREATE TABLE "shop_feedback_request" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text,
	"user_id" text,
	"shop_name" text NOT NULL,
	"owner_name" text NOT NULL,
	"mobile" text NOT NULL,
	"email" text,
	"city" text,
	"request_type" text NOT NULL,
	"category" text NOT NULL,
	"priority" text NOT NULL,
	"subject" text,
	"message" text NOT NULL,
	"screenshot_data_url" text,
	"status" text NOT NULL,
	"admin_reply" text,
	"reviewed_by" text,
	"reviewed_at" timestamp with time zone,
	"updated_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "software_release" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"version" text NOT NULL,
	"title" text NOT NULL,
	"features_json" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"download_url" text NOT NULL,
	"released_at" timestamp with time zone NOT NULL,
	"is_mandatory" boolean DEFAULT false NOT NULL,
	CONSTRAINT "software_release_version_unique" UNIQUE("version")
);
--> statement-breakpoint
CREATE TABLE "stock_batch" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"product_id" text NOT NULL,
	"batch_number" text NOT NULL,
	"quantity" numeric DEFAULT 0 NOT NULL,
	"cost_price" numeric DEFAULT 0 NOT NULL,
	"selling_price" numeric,
	"expiry_date" timestamp with time zone
);
--> statement-breakpoint
CREATE TABLE "stock_movement" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"product_id" text NOT NULL,
	"batch_id" text,
	"movement_type" text NOT NULL,
	"quantity" numeric DEFAULT 0 NOT NULL,
	"unit_cost" numeric DEFAULT 0 NOT NULL,
	"reference_type" text,
	"reference_id" text
);
--> statement-breakpoint
CREATE TABLE "supplier" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"name" text NOT NULL,
	"phone_number" text,
	"email" text,
	"gstin" text,
	"address" text,
	"current_balance" numeric DEFAULT 0 NOT NULL,
	"is_active" boolean DEFAULT true NOT NULL,
	"company_name" text
);
--> statement-breakpoint
CREATE TABLE "supplier_khata_entry" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"entry_type" text NOT NULL,
	"amount" numeric DEFAULT 0 NOT NULL,
	"balance_after" numeric DEFAULT 0 NOT NULL,
	"reference_type" text NOT NULL,
	"reference_id" text,
	"notes" text,
	"supplier_id" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "tenant" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"slug" text NOT NULL,
	"legal_name" text NOT NULL,
	"trade_name" text NOT NULL,
	"industry_type" "tenant_industry_type" DEFAULT 'STANDARD_RETAIL' NOT NULL,
	"business_category" text,
	"phone" text,
	"email" text,
	"address" text,
	"logo_url" text,
	"tax_identifier" text,
	"status" text DEFAULT 'ACTIVE' NOT NULL,
	"currency_code" text DEFAULT 'INR' NOT NULL,
	"signup_source" text DEFAULT 'WEB' NOT NULL,
	"onboarding_completed" boolean DEFAULT false NOT NULL,
	"deleted_at" timestamp with time zone,
	"deleted_by" text,
	CONSTRAINT "tenant_slug_unique" UNIQUE("slug")
);
--> statement-breakpoint
CREATE TABLE "tenant_member" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"tenant_id" text NOT NULL,
	"user_id" text NOT NULL,
	"role_id" text NOT NULL,
	"staff_title" text,
	"allowed_modules" text[] DEFAULT '{}' NOT NULL,
	"status" text DEFAULT 'ACTIVE' NOT NULL
);
--> statement-breakpoint
CREATE TABLE "user" (
	"id" text PRIMARY KEY DEFAULT gen_random_uuid()::text NOT NULL,
	"created_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL,
	"email" text,
	"phone_number" text,
	"username" text,
	"password_hash" text,
	"auth_provider" text DEFAULT 'PASSWORD' NOT NULL,
	"full_name" text DEFAULT '' NOT NULL,
	"avatar_url" text,
	"google_sub" text,
	"status" text DEFAULT 'ACTIVE' NOT NULL,
	"onboarding_completed" boolean DEFAULT false NOT NULL,
	"signup_source" text DEFAULT 'WEB' NOT NULL,
	"email_verified_at" timestamp with time zone,
	"is_platform_admin" boolean DEFAULT false NOT NULL,
	"deleted_at" timestamp with time zone,
	"deleted_by" text
);
--> statement-breakpoint
ALTER TABLE "audit_log" ADD CONSTRAINT "audit_log_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "customer" ADD CONSTRAINT "customer_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "customer_emi_contract" ADD CONSTRAINT "customer_emi_contract_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "customer_emi_installment" ADD CONSTRAINT "customer_emi_installment_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "customer_emi_installment" ADD CONSTRAINT "customer_emi_installment_emi_contract_id_customer_emi_contract_id_fk" FOREIGN KEY ("emi_contract_id") REFERENCES "public"."customer_emi_contract"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "customer_khata_entry" ADD CONSTRAINT "customer_khata_entry_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "erasure_certificate_record" ADD CONSTRAINT "erasure_certificate_record_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice" ADD CONSTRAINT "invoice_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "legal_hold" ADD CONSTRAINT "legal_hold_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "order" ADD CONSTRAINT "order_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "payment" ADD CONSTRAINT "payment_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "product" ADD CONSTRAINT "product_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "product_category" ADD CONSTRAINT "product_category_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "retention_policy" ADD CONSTRAINT "retention_policy_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "session" ADD CONSTRAINT "session_user_id_user_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."user"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "session" ADD CONSTRAINT "session_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "stock_batch" ADD CONSTRAINT "stock_batch_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "stock_movement" ADD CONSTRAINT "stock_movement_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "supplier" ADD CONSTRAINT "supplier_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "supplier_khata_entry" ADD CONSTRAINT "supplier_khata_entry_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tenant_member" ADD CONSTRAINT "tenant_member_tenant_id_tenant_id_fk" FOREIGN KEY ("tenant_id") REFERENCES "public"."tenant"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tenant_member" ADD CONSTRAINT "tenant_member_user_id_user_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."user"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tenant_member" ADD CONSTRAINT "tenant_member_role_id_role_id_fk" FOREIGN KEY ("role_id") REFERENCES "public"."role"("id") ON DELETE restrict ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "audit_log_tenant_id_created_at_index" ON "audit_log" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "crm_lead_created_at_index" ON "crm_lead" USING btree ("created_at");--> statement-breakpoint
CREATE INDEX "customer_tenant_id_created_at_index" ON "customer" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "customer_emi_contract_tenant_id_created_at_index" ON "customer_emi_contract" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "customer_emi_installment_tenant_id_created_at_index" ON "customer_emi_installment" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "customer_emi_installment_emi_contract_id_index" ON "customer_emi_installment" USING btree ("emi_contract_id");--> statement-breakpoint
CREATE INDEX "customer_khata_entry_tenant_id_created_at_index" ON "customer_khata_entry" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "customer_khata_entry_customer_id_created_at_index" ON "customer_khata_entry" USING btree ("customer_id","created_at");--> statement-breakpoint
CREATE INDEX "direct_customer_message_tenant_id_created_at_index" ON "direct_customer_message" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "erasure_certificate_record_tenant_id_created_at_index" ON "erasure_certificate_record" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "invoice_tenant_id_created_at_index" ON "invoice" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "legal_hold_tenant_id_created_at_index" ON "legal_hold" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "order_tenant_id_created_at_index" ON "order" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "otp_challenge_phone_number_created_at_index" ON "otp_challenge" USING btree ("phone_number","created_at");--> statement-breakpoint
CREATE INDEX "payment_tenant_id_created_at_index" ON "payment" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "product_tenant_id_created_at_index" ON "product" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "product_category_tenant_id_created_at_index" ON "product_category" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "retention_policy_tenant_id_created_at_index" ON "retention_policy" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE UNIQUE INDEX "role_system_code" ON "role" USING btree ("code") WHERE "tenant_id" is null;--> statement-breakpoint
CREATE INDEX "session_user_id_index" ON "session" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "session_tenant_id_index" ON "session" USING btree ("tenant_id");--> statement-breakpoint
CREATE INDEX "shop_feedback_request_tenant_id_created_at_index" ON "shop_feedback_request" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "stock_batch_tenant_id_created_at_index" ON "stock_batch" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "stock_batch_product_id_index" ON "stock_batch" USING btree ("product_id");--> statement-breakpoint
CREATE INDEX "stock_movement_tenant_id_created_at_index" ON "stock_movement" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "stock_movement_product_id_index" ON "stock_movement" USING btree ("product_id");--> statement-breakpoint
CREATE INDEX "supplier_tenant_id_created_at_index" ON "supplier" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "supplier_khata_entry_tenant_id_created_at_index" ON "supplier_khata_entry" USING btree ("tenant_id","created_at");--> statement-breakpoint
CREATE INDEX "supplier_khata_entry_supplier_id_created_at_index" ON "supplier_khata_entry" USING btree ("supplier_id","created_at");--> statement-breakpoint
CREATE UNIQUE INDEX "tenant_member_once" ON "tenant_member" USING btree ("tenant_id","user_id");--> statement-breakpoint
CREATE INDEX "tenant_member_user_id_index" ON "tenant_member" USING btree ("user_id");--> statement-breakpoint
CREATE UNIQUE INDEX "user_live_email" ON "user" USING btree (lower("email")) WHERE "deleted_at" is null;--> statement-breakpoint
CREATE UNIQUE INDEX "user_live_phone" ON "user" USING btree ("phone_number") WHERE "deleted_at" is null;--> statement-breakpoint
CREATE UNIQUE INDEX "user_live_google" ON "user" USING btree ("google_sub") WHERE "deleted_at" is null;--> statement-breakpoint
CREATE INDEX "user_username" ON "user" USING btree (lower("username"));