-- Administrators who had joined as stakeholders read praise alone, and complaints may have reached nobody.
UPDATE "account" SET "is_stakeholder" = false WHERE "is_admin" AND "is_stakeholder";
