CREATE TABLE "secret_try" (
	"key" text PRIMARY KEY NOT NULL,
	"failed" double precision[] NOT NULL,
	"open" double precision[] NOT NULL,
	"until" timestamp with time zone NOT NULL
);
--> statement-breakpoint
ALTER TABLE "session" ADD COLUMN "is_shop_only" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "tenant" ADD COLUMN "email_since" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "tenant_member" ADD COLUMN "password_hash" text;--> statement-breakpoint
ALTER TABLE "tenant_member" ADD COLUMN "needs_shop_password" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "user" ADD COLUMN "email_since" timestamp with time zone;--> statement-breakpoint
CREATE INDEX "secret_try_until_index" ON "secret_try" USING btree ("until");--> statement-breakpoint
-- What people who were hired sign in with was given by their first shop: from now on it opens only that one.
UPDATE "session" SET "is_shop_only" = true FROM "user"
  WHERE "user"."id" = "session"."user_id" AND "user"."signup_source" = 'STAFF_INVITE';--> statement-breakpoint
UPDATE "tenant_member" SET "password_hash" = "user"."password_hash" FROM "user"
  WHERE "user"."id" = "tenant_member"."user_id" AND "user"."signup_source" = 'STAFF_INVITE'
    AND NOT EXISTS (SELECT 1 FROM "tenant_member" "other" WHERE "other"."user_id" = "user"."id"
      AND "other"."created_at" < "tenant_member"."created_at");--> statement-breakpoint
UPDATE "user" SET "password_hash" = NULL WHERE "signup_source" = 'STAFF_INVITE' AND "is_platform_admin" = false;
